/*
 * Plays every built-in game and the guessing game far enough to see a text that proves the moves
 * were taken. A story joins three things: the game's id, its `Moves`, and the text expected at the
 * end. `game` and `begun` differ only in how the game is opened. The moves are built from small
 * functions that can be wrapped in each other, as `agreeing(writing)` is.
 */
import type { builtInGameTexts } from '@/domain/activities/texts/builtInGames';
import type { TableGameId } from '@/domain/records/games';
import type { Phone } from '@/e2e/android/phone';
import type { Story } from '@/e2e/android/walk';

type GameId = keyof typeof builtInGameTexts | 'guess-game';
type Moves = (phone: Phone) => Promise<unknown>;

const onOnePhone = ['Играть на одном устройстве', 'Играть без желания'];
/**
 * Five cards take five presses: four lead on to the next card, and the fifth finishes the last
 * one. The texts expected afterwards count to 5 as well.
 */
const fiveCards = ['Дальше', 'Дальше', 'Дальше', 'Дальше', 'Сделано'];

/** Opens a game by a tap on a notification and makes the moves. Then the text `shown` has to be there. */
const game =
  (gameId: GameId, moves: Moves, shown: string | RegExp): Story =>
  async (phone) => {
    phone.tapNotice({ gameId });
    await moves(phone);
    await phone.reads(shown);
  };

/** For a game that no screen offers. Анна has begun it before, and opens it by a tap on a notification. */
const begun =
  (gameId: TableGameId, moves: Moves, shown: string | RegExp): Story =>
  async (phone, { sheSends }) => {
    const consent = { adultConsent: true, localConsent: true };
    // The game's id serves as the table's id, too, so the notification's target for
    // `wish-cards-dark-2` is `table-game:wish-cards-dark-2`. The start has to be sent before the
    // tap, which looks for that table.
    await sheSends({ type: 'TABLE_GAME_START', id: gameId, gameId, mode: 'one-device', ...consent });
    phone.tapNotice({ gameId, targetId: `table-game:${gameId}` });
    await moves(phone);
    await phone.reads(shown);
  };

const pressing =
  (...names: (string | RegExp)[]): Moves =>
  (phone) =>
    phone.press(...names);

/**
 * Ticks the consent checkbox before the first move. The pattern `/./` accepts whatever label it
 * has.
 */
const agreeing =
  (moves: Moves): Moves =>
  async (phone) => {
    await phone.tap('checkbox', /./);
    await moves(phone);
  };

const writing: Moves = async (phone) => {
  await phone.press('Начать');
  await phone.write('Твой ответ', 'Лет семнадцать');
  await phone.press('Отправить ответ');
};

const choosing: Moves = async (phone) => {
  await phone.press('Начать');
  await phone.tap('radio', /./);
};

const drawing: Moves = async (phone) => {
  await phone.press('Рисовать');
  await phone.drawDot();
  await phone.press('Готово');
};

/**
 * The loop runs once for the person who answers and once for the one who guesses. Both choose with
 * the same pattern, and the next line expects their answers to agree.
 */
const guessing: Moves = async (phone) => {
  await phone.press('Играть на одном устройстве', 'Милый бардак', 'Играть без желания');
  for (const _ of ['answer', 'guess']) {
    await phone.press('Показать');
    await phone.tap('radio', /./);
  }
  await phone.reads('Ответы совпали');
  await phone.press('Следующая ситуация');
};

const forAWish: Moves = async (phone) => {
  await phone.press('Играть на одном устройстве');
  await phone.write('Что выполнит проигравший?', 'Сварить какао');
  // The players take turns, so the first gets cells 1, 2 and 3, and the second 4 and 5. The fifth
  // move completes the top row, and the loser is Борис, as the expected text says. Each label ends
  // in «пусто», so a cell must still be free when it is pressed.
  await phone.press('Начать игру', ...[1, 4, 2, 5, 3].map((cell) => `Клетка ${cell} · пусто`));
};

const waits = /^Ждём ответ партнёра/;

/**
 * The `Record` type makes a new built-in game a type error here until it has a story.
 */
export const games: Record<GameId, Story> = {
  question: game('question', writing, waits),
  quiz: game('quiz', choosing, waits),
  match: game('match', choosing, waits),
  compatibility: game('compatibility', choosing, waits),
  intimate: game('intimate', agreeing(writing), waits),
  draw: game('draw', drawing, 'Рисунок отправлен в диалог.'),
  story: game(
    'story',
    pressing('Начать', 'Искать замок дома', 'Завести шкатулку', 'Сделано'),
    /^Ваш маршрут/,
  ),
  guide: game('guide', pressing('Начать', 'Прослушать пояснение', ...fiveCards), /^Пройдены все 5 шагов/),
  alive: game('alive', pressing('Начать', 'Запустить минуту', 'Дальше'), '1:00'),
  flirt: game('flirt', agreeing(pressing('Начать', ...fiveCards)), /^Отмечено выполненными: 5 из 5/),
  dare: game('dare', agreeing(pressing('Начать', ...fiveCards)), /^Отмечено выполненными: 5 из 5/),
  alias: game('alias', pressing(...onOnePhone, 'Начать минуту', 'Угадано +1'), 'Анна объясняет'),
  'guess-game': game('guess-game', guessing, /Борис, твой ход/),
  'tic-tac-toe': game('tic-tac-toe', forAWish, 'Борис выполняет желание:'),
  'wish-cards-dark-1': game(
    'wish-cards-dark-1',
    pressing('Играть', 'Играть без желания', 'Вытянуть карту'),
    /^(Верно|Выполнено)/,
  ),
  'wish-cards-dark-2': begun('wish-cards-dark-2', pressing('Вытянуть карту'), 'Пропустить'),
  'truth-or-dare': begun('truth-or-dare', pressing('Правда'), 'Ответили'),
};
