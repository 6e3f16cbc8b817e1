/** Numbers and texts for choosing activities and writing new ones, on the phones and on the server. */

/** How many of a person's latest participations tell what they like. */
export const interestHistoryLimit = 20;
/** An activity that a person has chosen counts this many times as much as one that they have joined. */
export const interestSelectionWeight = 3;
/** The part of an activity's weight that doesn't depend on interests, so that new things keep coming up. */
export const interestExplorationShare = 0.25;

/** Change this together with the rules of selection: then phones replace the decks that they have stored. */
export const selectionMechanicsVersion = 'facts-v3.2.2-profile-audience';

/** The most new questions that the server makes for a pair at once. */
export const aiSelectionCount = 10;

/** Tells the AI how to write questions for a pair. */
export const aiWritingPolicy = [
  'Вопрос понятен с первого прочтения и звучит так, как люди спрашивают друг друга на самом деле.',
  'В одной карточке — одна простая мысль.',
  'Смелость — это прямой разговор о настоящем, а юмор берётся из жизни самой пары.',
  'Никаких волшебных устройств, говорящих предметов, выдуманных миров, сложных «а что, если» и выбора между несравнимым.',
  'В карточке не больше одной истории или детали: факты подсказывают тему, но не пересказываются; заголовок сразу называет суть, а готовую карточку перечитывают и упрощают.',
].join(' ');

/** Explains to people how the server makes questions for them. */
export const selectionMechanicsDescription = [
  'Если вопрос рассчитан на ответ мужчины или женщины, он достаётся только тому, кому подходит по профилю.',
  `В подборке до ${aiSelectionCount} новых вопросов. Они строятся на фактах о каждом из партнёров и о паре.`,
  'Каждый факт хранится вместе с источником, из которого он взят. Когда источник меняется или исчезает, факт обновляется или удаляется.',
  'Приёмы, которыми заданы вопросы, сравниваются в общем рейтинге. Он обновляется каждый день по последним 30 дням и учитывает приём, если его увидели не меньше 20 раз и на него ответили не меньше 5 человек.',
  'По одному факту и одному источнику задаётся только один вопрос.',
  `Настроение, сегодняшний запрос, силы и прямые ограничения решают только, что сейчас уместно. Из анкеты берутся одни запреты, а последние ${interestHistoryLimit} участий — лишь слабая подсказка об интересах.`,
  'Вопросы 18+ появляются, только если обоим есть 18 лет, оба их разрешили и оба хотят этого сегодня.',
  'Вопросы не повторяются: ни внутри подборки, ни среди тех, что уже были.',
].join('\n\n');
