import { activityName, genderText, instrumentalName } from './wording';

describe('a text for its reader', () => {
  test.each([
    ['готов(а)', 'готова', 'готов'],
    ['должен(на)', 'должна', 'должен'],
    ['согласен(на)', 'согласна', 'согласен'],
    ['мог(ла)', 'могла', 'мог'],
    ['Один(одна) дома', 'Одна дома', 'Один дома'],
    ['ошибся(лась), увлёкся(лась)', 'ошиблась, увлеклась', 'ошибся, увлёкся'],
    ['остался(ась)', 'осталась', 'остался'],
    ['близок(ка), каким(ой), первый(ая)', 'близка, какой, первая', 'близок, каким, первый'],
    ['Хищником(хищницей), одному (одной)', 'Хищницей, одной', 'Хищником, одному'],
    [
      'готов(А), кофе (чай), ответ (да)',
      'готов(А), кофе (чай), ответ (да)',
      'готов(А), кофе (чай), ответ (да)',
    ],
  ])('%s', (text, female, male) => {
    expect(genderText(text, { gender: 'female' })).toBe(female);
    expect(genderText(text, { gender: 'male' })).toBe(male);
    expect(genderText(text)).toBe(male);
  });

  test('phrases of the partner take the partner’s gender, in questions only', () => {
    const text = 'Чем Я МОГ(ЛА)… нет, чем Я мог(ла) помочь, когда ты устал(а)?';
    const reader = { gender: 'male', partnerGender: 'female' };
    expect(genderText(text, reader)).toBe('Чем Я МОГ(ЛА)… нет, чем Я могла помочь, когда ты устал?');
    expect(genderText(text, { ...reader, mode: 'answer' })).toBe(
      'Чем Я МОГ(ЛА)… нет, чем Я мог помочь, когда ты устал?',
    );
  });

  test('pronouns of the partner are theirs, and both show while nobody knows whose', () => {
    const text = 'Он (она) молчит. Подкупи его (её), ему (ей) понравится. Это сон (она).';
    expect(genderText(text, { gender: 'male', partnerGender: 'female' })).toBe(
      'Она молчит. Подкупи её, ей понравится. Это сон (она).',
    );
    expect(genderText(text, { gender: 'female', partnerGender: 'male' })).toBe(
      'Он молчит. Подкупи его, ему понравится. Это сон (она).',
    );
    expect(genderText(text, { gender: 'male' })).toBe(text);
  });

  test('two women are "обе"', () => {
    const text = 'Вы оба здесь, вы оба. ВЫ ОБА, увы оба, вы обаятельны';
    const women = { gender: 'female', partnerGender: 'female' };
    expect(genderText(text, women)).toBe('Вы обе здесь, вы обе. ВЫ ОБА, увы оба, вы обаятельны');
    expect(genderText(text, { ...women, mode: 'answer' })).toBe(text);
    expect(genderText(text, { ...women, gender: 'male' })).toBe(text);
  });

  test.each([
    ['На вопросы вы отвечаете оба.', 'На вопросы вы отвечаете обе.'],
    ['Нам обоим есть 18 лет, и мы оба хотим играть', 'Нам обеим есть 18 лет, и мы обе хотим играть'],
    ['исчезнет у вас обоих, и вам сейчас обоим', 'исчезнет у вас обеих, и вам сейчас обеим'],
    ['Оба в настроении. Проверьте, что обоим хочется.', 'Обе в настроении. Проверьте, что обеим хочется.'],
    ['Оба подтвердили. Делайте то, чего хотят оба.', 'Обе подтвердили. Делайте то, чего хотят обе.'],
    ['Ответы откроются, когда вы оба ответите', 'Ответы откроются, когда вы обе ответите'],
    ['Оба странные', 'Обе странные'],
    // Here «оба» counts things and not the two women.
    ['Оба ответа открыты. Вы увидите оба ответа.', 'Оба ответа открыты. Вы увидите оба ответа.'],
    ['Наряд из обоих ваших шкафов, оба носка', 'Наряд из обоих ваших шкафов, оба носка'],
  ])('two women read «%s» as theirs', (text, theirs) => {
    expect(genderText(text, { gender: 'female', partnerGender: 'female' })).toBe(theirs);
    expect(genderText(text, { gender: 'female', partnerGender: 'male' })).toBe(text);
  });

  test('names go in as they are, and missing ones become "партнёр"', () => {
    const text = '{partner:nom}, {partner:gen}, {partner:ins}';
    expect(genderText(text, { partnerName: ' $& ' })).toBe('$&, $&, {partner:ins}');
    expect(genderText(text)).toBe('партнёр, партнёра, {partner:ins}');
    expect([genderText(''), genderText(undefined)]).toEqual(['', undefined]);
  });
});

test.each([
  ['Любимый', 'male', 'Любимого', 'Любимому', 'Любимого'],
  ['Рыжий', 'male', 'Рыжего', 'Рыжему', 'Рыжего'],
  ['Дорогой', 'male', 'Дорогого', 'Дорогому', 'Дорогого'],
  ['Родная', 'female', 'Родной', 'Родной', 'Родную'],
  ['Солнышко', 'female', 'Солнышка', 'Солнышку', 'Солнышко'],
  ['Счастье', 'male', 'Счастья', 'Счастью', 'Счастье'],
  ['Зайчонок', 'female', 'Зайчонка', 'Зайчонку', 'Зайчонка'],
  ['Огонёк', 'male', 'Огонька', 'Огоньку', 'Огонька'],
  ['Заяц', 'male', 'Зайца', 'Зайцу', 'Зайца'],
  ['Котик ❤️', 'female', 'Котика ❤️', 'Котику ❤️', 'Котика ❤️'],
  ['Умница', 'female', 'Умницы', 'Умнице', 'Умницу'],
  ['Радость', 'female', 'Радости', 'Радости', 'Радость'],
  ['Мышь', undefined, 'Мыши', 'Мыши', 'Мышь'],
  ['Медведь', 'female', 'Медведя', 'Медведю', 'Медведя'],
  ['Месяц', 'female', 'Месяца', 'Месяцу', 'Месяца'],
  ['Орёл', 'male', 'Орла', 'Орлу', 'Орла'],
  ['Воробей', 'female', 'Воробья', 'Воробью', 'Воробья'],
  ['Удалец', 'male', 'Удальца', 'Удальцу', 'Удальца'],
  ['Малой', 'male', 'Малого', 'Малому', 'Малого'],
  ['Санек', 'male', 'Санька', 'Саньку', 'Санька'],
  ['Вики', 'female', 'Вики', 'Вики', 'Вики'],
  // No rule knows these.
  ['Джек', 'male', 'партнёра', 'партнёру', 'партнёра'],
  ['Шерлок ❤️', 'male', 'партнёра', 'партнёру', 'партнёра'],
  ['Кис', 'female', 'партнёра', 'партнёру', 'партнёра'],
  ['Ушки', 'female', 'партнёра', 'партнёру', 'партнёра'],
  ['олег', 'male', 'олега', 'олегу', 'олега'],
  ['любимый', 'male', 'любимого', 'любимому', 'любимого'],
  ['Черных', 'male', 'партнёра', 'партнёру', 'партнёра'],
  ['Петрова', 'female', 'партнёра', 'партнёру', 'партнёра'],
  ['Котище', 'male', 'партнёра', 'партнёру', 'партнёра'],
  ['Мой медвежонок', 'male', 'партнёра', 'партнёру', 'партнёра'],
  ['моя', 'female', 'партнёра', 'партнёру', 'партнёра'],
  ['КАТЯ', 'female', 'партнёра', 'партнёру', 'партнёра'],
  // First names that look like the surnames and nicknames above.
  ['Айгуль', 'female', 'Айгуль', 'Айгуль', 'Айгуль'],
  ['Георгий', 'male', 'Георгия', 'Георгию', 'Георгия'],
  ['Аглая', 'female', 'Аглаи', 'Аглае', 'Аглаю'],
  ['Марко', 'male', 'Марко', 'Марко', 'Марко'],
])('the pet name %s (%s) in its cases', (name, gender, ...forms) => {
  expect((['gen', 'dat', 'acc'] as const).map((each) => activityName(name, gender, each))).toEqual(forms);
});

test.each([
  ['Мария', 'female', 'Марии', 'Марии', 'Марию', 'Марией'],
  ['Катя', 'female', 'Кати', 'Кате', 'Катю', 'Катей'],
  ['Саша', undefined, 'Саши', 'Саше', 'Сашу', 'Сашей'],
  ['Анна', 'female', 'Анны', 'Анне', 'Анну', 'Анной'],
  ['Любовь', 'female', 'Любови', 'Любови', 'Любовь', 'Любовью'],
  ['Любовь', undefined, 'Любови', 'Любови', 'Любовь', 'Любовью'],
  ['Пётр', 'male', 'Петра', 'Петру', 'Петра', 'Петром'],
  ['Андрей', 'male', 'Андрея', 'Андрею', 'Андрея', 'Андреем'],
  ['Иван', 'male', 'Ивана', 'Ивану', 'Ивана', 'Иваном'],
  ['Иван', undefined, 'партнёра', 'партнёру', 'партнёра', 'Иваном'],
  ['Николь', 'female', 'Николь', 'Николь', 'Николь', 'Николем'],
  ['Отто', 'male', 'Отто', 'Отто', 'Отто', 'Отто'],
  ['Анна-Мария', 'female', 'партнёра', 'партнёру', 'партнёра', 'Анна-Мария'],
  ['constructor', 'male', 'constructor', 'constructor', 'constructor', 'constructor'],
])('%s (%s) in its cases', (name, gender, genitive, dative, accusative, instrumental) => {
  expect(activityName(` ${name} `, gender)).toBe(name);
  expect((['gen', 'dat', 'acc'] as const).map((each) => activityName(name, gender, each))).toEqual([
    genitive,
    dative,
    accusative,
  ]);
  expect(instrumentalName(name)).toBe(instrumental);
});
