/*
 * Plays activities on two phones at once and checks when an answer becomes visible to the partner.
 * Sessions either begin with the first answer or are put into the pair's state by `start`, and
 * both phones enter them through `tapNotice`. The usual round is that she answers and waits, he
 * sees nothing of it, he answers, and then both see both. Other journeys cover an answer given
 * offline and a scenario that ends in a signed agreement.
 */
import { strict as assert } from 'node:assert';
import type { Page } from 'playwright-core';
import { catalogueMaterial, materialCards } from '@/domain/catalogue/liveCatalogue';
import type { MaterialCard } from '@/domain/catalogue/types';
import type { PairState } from '@/domain/records/pairState';
import { comesTrue, eventually } from '@/e2e/harness/eventually';
import { chooseFiles, samplePicture } from '@/e2e/harness/files';
import { journey } from '@/e2e/harness/journey';
import { press, reads, write } from '@/e2e/harness/people';
import { plainText } from '@/e2e/harness/plainText';
import { frontCard } from '@/e2e/steps/cards';
import { tapNotice } from '@/e2e/steps/notices';
import { fromSecond } from '@/e2e/steps/sound';
import type { StoreAction } from '@/store/actions';

const viewport = { width: 360, height: 740 };

/** The id of a date from the catalogue, «ГОСТ на поцелуй». It has three steps and an agreement. */
const KISS = 'activity-21-5';

/**
 * Dialogs can lie over one another. The last in the document is taken as the front one, so `shows`
 * doesn't find a text in a dialog beneath it.
 */
const front = (phone: Page) => phone.getByRole('dialog').last();
const shows = (phone: Page, text: string | RegExp) => front(phone).getByText(text).first().waitFor();
const choose = (phone: Page, name: string) => phone.getByRole('radio', { name }).click();
const waits = (phone: Page) => shows(phone, 'Ждём ответ партнёра');

async function answer(phone: Page, text: string, field = 'Твой ответ') {
  await write(phone, field, text);
  await press(phone, 'Отправить ответ');
}

/**
 * A click lands in the middle of the canvas, and that single touch is the whole drawing.
 */
async function draw(phone: Page) {
  await press(phone, 'Начать рисовать');
  await phone.getByRole('img', { name: /^Холст/ }).click();
  await press(phone, 'Отправить рисунок');
}

async function noticeLeavesCardFree(phone: Page) {
  // Without the short timeout a missing notice would hold up this one attempt, and `eventually`
  // couldn't try again soon.
  const notice = await phone.getByTestId('app-notice-host').boundingBox({ timeout: 500 });
  const card = await frontCard(phone).boundingBox();
  assert(notice && card && notice.y >= card.y + card.height, 'The notice lies on the card');
}

/** Fails when the secret is anywhere in the page, be it a text or a label, shown or covered. */
async function knowsNothingOf(phone: Page, secret: string) {
  assert(!plainText(await phone.content()).includes(secret), `"${secret}" is on the page`);
}

/**
 * Builds a session that nobody has answered, at its first card. Анна is `me` and therefore the
 * organizer, which is why she is the one who writes the agreement's wording later. The fixed id
 * `s1` is what `openSession` looks for by default.
 */
function start(cards: MaterialCard[]): StoreAction {
  const session = { id: 's1', gameId: KISS, title: 'ГОСТ на поцелуй', cards, index: 0, answers: {} };
  return { type: 'SCENARIO_START', session: { ...session, createdAt: Date.now(), organizer: 'me' } };
}

const openSession = (phone: Page, gameId = KISS, scenarioSessionId = 's1') =>
  tapNotice(phone, { gameId, scenarioSessionId });

journey("a question's answer opens to the partner only after their own", async ({ openPair }) => {
  const { anna, boris, hers, his } = await openPair({ viewport });
  const gameId = 'content-daily-mood-01';
  await tapNotice(hers, { gameId });
  // A phone's keyboard leaves a space after the last word.
  await answer(hers, 'В три, за собеседование ');
  // The session came into being with her answer, so its id isn't known beforehand. `until` returns
  // the session found, and his phone is opened on it.
  const session = await anna.until(({ scenarioSessions }) =>
    scenarioSessions.find(({ answers }) => answers[gameId]?.me),
  );

  await openSession(his, session.gameId, session.id);
  await front(his).getByLabel('Анна. Ответ скрыт').waitFor();
  await knowsNothingOf(his, 'собеседование');
  await answer(his, 'В шесть, за пробки');
  await shows(his, 'В три, за собеседование');
  await shows(hers, 'В шесть, за пробки');

  // A card that only one of them answers reaches the other as an ordinary message.
  await tapNotice(hers, { gameId: 'actions-20261205-check-in-day-03' });
  await draw(hers);
  // In the state that Борис reads, `me` is still Анна, so this finds her drawing among the
  // messages.
  await boris.until(({ messages }) => messages.some(({ from, imageUri }) => from === 'me' && imageUri));
});

/**
 * One row of the table below: the card to show, and how a person answers it. `give` receives a
 * word to use as the answer; formats that can't carry a word ignore it and need a `mark`.
 */
type Format = {
  card: Omit<MaterialCard, 'id'>;
  give: (phone: Page, word: string) => Promise<unknown>;
  /** What the page's markup contains once it shows the answer. When left out, the word that was given as the answer. */
  mark?: string;
};

/**
 * The keys become the cards' ids and their order becomes the session's order. `ideas` has to stay
 * before `reactions`, whose `ideaSourceId` names it.
 */
const formats: Record<string, Format> = {
  ideas: {
    card: { prompt: 'Куда пойдём?', answerFormat: 'ideas' },
    give: (phone, word) => answer(phone, word, 'Твои идеи'),
  },
  reactions: {
    card: { prompt: 'Что из этого по душе?', answerFormat: 'idea-reactions', ideaSourceId: 'ideas' },
    // Two ideas are there to react to, `секрет-ideas` from her and `ответ-ideas` from him, and
    // each gets its own reaction.
    async give(phone) {
      for (const nth of [0, 1]) await phone.getByRole('radio', { name: 'Обсудим' }).nth(nth).click();
    },
    mark: '– Обсудим',
  },
  choice: {
    card: { prompt: 'Чай или кофе?', options: ['Чай', 'Кофе'] },
    // The option's text is on the page before anyone chooses, so it can't show that an answer has
    // opened. Her name as an element's whole text serves as the mark instead.
    give: (phone) => choose(phone, 'Кофе'),
    mark: '>Анна<',
  },
  photo: {
    card: { prompt: 'Покажи вид из окна', answerFormat: 'photo', photoCaption: true },
    async give(phone, word) {
      await chooseFiles(phone, () => press(phone, 'Галерея'), samplePicture());
      await write(phone, 'Подпись к фото', word);
      await press(phone, 'Отправить фото');
    },
  },
  voice: {
    card: { prompt: 'Скажи моё имя', answerFormat: 'voice' },
    // The recording is stopped only after its first second has been shown, so that there is
    // something to send.
    async give(phone) {
      await press(phone, 'Записать голос');
      await shows(phone, fromSecond(1));
      await press(phone, 'Остановить запись');
      await press(phone, 'Отправить голос');
    },
    mark: 'Прослушать',
  },
  drawing: {
    card: { prompt: 'Нарисуй кота', answerFormat: 'photo', drawing: true },
    give: draw,
    mark: 'aria-label="Фотоответ"',
  },
  done: {
    card: { prompt: 'Обнимитесь', answerFormat: 'action' },
    give: (phone) => press(phone, 'Сделано'),
    mark: '>Анна<',
  },
};

journey('an answer of every format waits unseen until the partner has given theirs', async ({ openPair }) => {
  const cards = Object.entries(formats).map(([id, { card }]) => ({ id, ...card }));
  // The extra card `last` gives the final «Дальше» a card to lead to, so the loop can end every
  // format in the same way.
  const { hers, his } = await openPair({
    viewport,
    actions: [['anna', start([...cards, { id: 'last', prompt: 'Вот и всё' }])]],
  });
  await Promise.all([openSession(hers), openSession(his)]);

  // For `photo`, which has no mark of its own, the mark is `секрет-photo`. His answer is
  // `ответ-photo`, so it can't be mistaken for hers.
  for (const [id, { card, give, mark = `секрет-${id}` }] of Object.entries(formats)) {
    // Counts occurrences: a mark that is there twice cuts the markup into three parts, and three
    // minus one is two.
    const marks = async (phone: Page) => (await front(phone).innerHTML()).split(mark).length - 1;
    await Promise.all([shows(hers, card.prompt), shows(his, card.prompt)]);
    // Listening starts before she answers, or a quick response could be missed. For `photo` it
    // waits for a body containing `"photo":{"me"`, which means that her answer has reached his
    // phone. A body that can't be read counts as empty.
    const arrived = his.waitForResponse(async (response) =>
      (await response.text().catch(() => '')).includes(`"${id}":{"me"`),
    );
    await give(hers, `секрет-${id}`);
    await waits(hers);
    await arrived;
    // Her answer has arrived but may not be drawn yet. After two animation frames a leak would be
    // on the page, and the checks below would find it.
    await his.evaluate('new Promise((drawn) => requestAnimationFrame(() => requestAnimationFrame(drawn)))');
    await knowsNothingOf(his, `секрет-${id}`);
    assert.equal(await marks(his), 0, id);

    await give(his, `ответ-${id}`);
    for (const phone of [his, hers]) {
      await phone.getByRole('button', { name: 'Дальше' }).waitFor();
      // `JSON.stringify` turns the mark into a quoted script string. The drawing's mark has
      // quotation marks inside and would otherwise break the expression.
      await comesTrue(phone, `document.body.innerHTML.includes(${JSON.stringify(mark)})`);
      assert((await marks(phone)) > 0, id);
    }
    // One press is enough for both. The next round waits for the new prompt on his phone as well,
    // though he hasn't pressed anything.
    await press(hers, 'Дальше');
  }
});

journey('an answer given without a connection arrives once', async ({ newPair, expectError }) => {
  expectError(/net::ERR_|WebSocket/);
  const { anna } = await newPair({ viewport });
  const hers = await anna.openPhone();
  const gameId = 'content-collection-11-01';
  await tapNotice(hers, { gameId });
  await hers.getByRole('radio', { name: 'Верни лопату' }).waitFor();
  await anna.goOffline();
  // After the first click, «Открыть диалог» can appear in the same place. The second click must not press it.
  await hers.getByRole('radio', { name: 'Верни лопату' }).dblclick({ delay: 20 });
  await shows(hers, 'Отправится, когда появится связь');
  await eventually(() => noticeLeavesCardFree(hers));
  // The page has accepted the answer, but the server must have no session yet. This shows that the
  // answer really waits on the phone.
  assert.deepEqual((await anna.state()).scenarioSessions, []);

  await anna.goOnline();
  await hers.getByRole('button', { name: 'Открыть диалог' }).waitFor();
  const given = ({ scenarioSessions }: PairState) => scenarioSessions.map(({ answers }) => answers[gameId]);
  // The first answer is awaited, and then the whole state is read. Had the double click or the
  // reconnection sent the answer twice, the list or the count of messages would show it.
  await anna.until((state) => given(state)[0]);
  const state = await anna.state();
  assert.deepEqual(given(state), [{ me: 'Верни лопату' }]);
  assert.equal(state.messages.filter(({ scenarioSessionId }) => scenarioSessionId).length, 1);
});

journey('a scenario is walked to its end, where both sign what was agreed', async ({ openPair }) => {
  const material = catalogueMaterial(KISS);
  assert(material);
  const { anna, hers, his } = await openPair({
    viewport,
    actions: [['anna', start(materialCards(material))]],
  });
  await Promise.all([openSession(hers), openSession(his)]);

  // The three rounds are the three steps of this date, and the agreement follows the last of them.
  for (const step of [1, 2, 3]) {
    await answer(hers, `Её фраза ${step} `);
    await waits(hers);
    await answer(his, `Его фраза ${step}`);
    await shows(his, `Её фраза ${step}`);
    await shows(hers, `Его фраза ${step}`);
    // Both boxes are measured on his phone. Her phrase must end above the bottom controls, or he
    // would have to scroll to read it.
    const [first, band] = await Promise.all(
      [front(his).getByText(`Её фраза ${step}`), his.getByTestId('activity-bottom-controls')].map((part) =>
        part.boundingBox(),
      ),
    );
    assert(first && band && first.y + first.height < band.y, 'The answers are seen without scrolling');
    // He turns the first and third steps and she the second, so either of them can move both
    // phones on.
    await press(step === 2 ? hers : his, 'Дальше');
  }

  await shows(his, 'Организатор запишет вашу общую формулировку.');
  const wording = 'Шесть секунд, пакеты на пол';
  await write(hers, 'Формулировка договорённости', wording);
  await press(hers, 'Отправить формулировку');
  // The wording was written by one person, but each has to confirm it. The session counts as
  // finished only when it has `endedAt` and no `cancelledAt`.
  for (const phone of [his, hers]) {
    await shows(phone, wording);
    await choose(phone, 'Подтверждаю');
  }
  for (const phone of [his, hers]) await reads(phone, 'Общая формулировка');
  await anna.until(({ scenarioSessions: [session] }) => session?.endedAt && !session.cancelledAt);
});
