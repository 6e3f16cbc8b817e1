import type { ChatPage, ChatScope } from '@/domain/records/dialogue';
import { chatMessage, pairState } from '@/store/testing/pairState';
import { appendedHistoryIds, awaitsNewest, shownChatMessages } from './historyRules';
import { createHistoryScrolling } from './historyScrolling';
import { createHistoryTravel, listNumber } from './historyTravel';
import { createScrollFollowing } from './scrollFollowing';

beforeEach(() => jest.useFakeTimers());
afterEach(() => jest.useRealTimers());

const messagesOf = (ids: string) => [...ids].map((id) => chatMessage({ id }));
const pageOf = (ids: string, more: Partial<ChatPage> = {}): ChatPage => ({
  scope: {},
  ids: [...ids],
  tail: [],
  older: true,
  newer: false,
  revision: 1,
  pinCount: 0,
  ...more,
});

test.each([
  ['abc', 'abcde', 'de'],
  ['abc', 'xabc', ''],
  ['abc', 'abdc', ''],
  ['', 'm', 'm'],
  ['', 'mn', ''],
])('after "%s", of "%s" have arrived: "%s"', (before, shown, arrived) => {
  expect([...appendedHistoryIds(new Set(before), messagesOf(shown))].join('')).toBe(arrived);
});

describe('what is shown', () => {
  const shown = (visible: string, page: ChatPage, askedScope = page.scope) =>
    shownChatMessages(pairState(), messagesOf(visible), page, '', awaitsNewest(page, askedScope, ''))
      .map(({ id }) => id)
      .join('');
  const old = pageOf('a', { scope: { anchor: 'a' }, tail: ['b'], newer: true });

  test('what the server has not placed yet shows on the newest page only', () => {
    expect(shown('abz', pageOf('ab', { tail: ['b'] }))).toBe('abz');
    expect(shown('abz', old)).toBe('a');
  });

  test('back from a search or a jump, the newest messages show before the server has answered', () => {
    const found = pageOf('ac', { scope: { query: 'ужин' }, tail: ['b', 'c'] });
    expect(shown('acbz', found, {})).toBe('bcz');
    expect(shown('abz', old, {})).toBe('bz');
  });
});

test('what the server has found stays found; until then the phone looks among what it holds', () => {
  const [tea, tree] = [chatMessage({ id: 'a', text: 'Чай?' }), chatMessage({ id: 'b', text: 'Ёлка' })];
  const shown = (text: string, page: ChatPage) =>
    shownChatMessages(pairState(), [tea, tree], page, text).map(({ id }) => id);
  expect(shown(' ЕЛКА', pageOf('ab'))).toEqual(['b']);
  expect(shown('Ёлки', pageOf('b', { scope: { query: 'ёлки' } }))).toEqual(['b']);
});

describe('travelling', () => {
  function setUp() {
    const asked: ChatScope[] = [];
    const around = {
      state: { messages: messagesOf('abc'), chatPage: pageOf('abc') },
      visibleMessages: messagesOf('abc'),
      remote: { setChatScope: (scope: ChatScope) => asked.push(scope) },
      active: true,
      offline: false,
      toast: jest.fn(),
      scrollToMessage: jest.fn(),
    };
    const travel = createHistoryTravel(() => around, { letGo() {}, goToLatest() {} });
    const arrive = (ids: string, scope: ChatScope, windowGeneration = 0, tail = '') => {
      const chatPage = { ...pageOf(ids, { scope, tail: [...tail], newer: tail !== '' }), windowGeneration };
      around.visibleMessages = messagesOf(ids + tail);
      around.state = { messages: around.visibleMessages, chatPage };
      travel.pageArrived();
      jest.advanceTimersByTime(0);
      return listNumber(chatPage, travel.view.get());
    };
    const loseConnection = () => {
      around.offline = true;
      travel.giveUpJump();
    };
    return { ...around, around, asked, travel, arrive, loseConnection };
  }

  test('a search asks for the last text only, and an edge once for each page', () => {
    const { travel, asked, arrive } = setUp();
    travel.searchFor('Ч');
    jest.advanceTimersByTime(249);
    travel.searchFor(' Чай ');
    jest.advanceTimersByTime(250);
    travel.pageEdge('older');
    arrive('xy', { query: 'чай' });
    travel.pageEdge('newer');
    travel.pageEdge('older');
    travel.pageEdge('older');
    expect(asked).toEqual([{ query: 'чай' }, { anchor: 'x', direction: 'older', query: 'чай' }]);
  });

  test('a jump waits for its own page, and gives up when the message is not on it', () => {
    const { travel, asked, arrive, scrollToMessage, toast } = setUp();
    travel.jumpTo('x');
    arrive('abcx', {});
    expect(scrollToMessage).not.toHaveBeenCalled();
    arrive('wxy', { anchor: 'x', query: '' });
    expect(scrollToMessage.mock.calls).toEqual([['x']]);
    travel.jumpTo('gone');
    arrive('abc', { anchor: 'gone' });
    expect(toast).toHaveBeenCalledWith('Исходное сообщение удалено или недоступно.');
    expect(asked).toEqual([{ anchor: 'x' }, { anchor: 'gone' }, {}]);
  });

  test('what the phone has it goes to by itself, wherever the reader is and whatever was asked', () => {
    const { travel, asked, around, arrive, scrollToMessage, toast } = setUp();
    const goTo = (id: string) => {
      travel.jumpTo(id);
      jest.advanceTimersByTime(0);
      const { searchOpen, askedScope } = travel.view.get();
      return [scrollToMessage.mock.calls.splice(0).join(), searchOpen, askedScope];
    };
    around.offline = true;
    // The message "n" was written on this phone, and is on no page yet.
    around.visibleMessages = around.state.messages = messagesOf('abcn');
    expect(goTo('n')).toEqual(['n', false, {}]);
    travel.toggleSearch();
    travel.searchFor('чай');
    jest.runAllTimers();
    expect(goTo('a')).toEqual(['a', false, {}]);

    around.offline = false;
    travel.jumpTo('x');
    arrive('wxy', { anchor: 'x' }, 0, 'bc');
    scrollToMessage.mockClear();
    around.offline = true;
    expect(goTo('w')).toEqual(['w', false, { anchor: 'x' }]);
    expect(goTo('c')).toEqual(['c', false, {}]);
    expect(goTo('y')).toEqual(['y', false, { anchor: 'x' }]);
    expect(toast).not.toHaveBeenCalled();
    around.state.messages = messagesOf('xybc');
    expect(goTo('w')).toEqual(['', false, { anchor: 'x' }]);
    expect(toast).toHaveBeenCalledWith('Исходное сообщение удалено. Цитата осталась.');
    expect(asked.filter(({ anchor }) => anchor && anchor !== 'x')).toEqual([]);
  });

  test('a jump that finds no connection, or loses it, says so and is forgotten', () => {
    const { travel, asked, arrive, loseConnection, scrollToMessage, toast } = setUp();
    travel.jumpTo('x');
    jest.advanceTimersByTime(10_000);
    travel.jumpTo('x');
    loseConnection();
    travel.jumpTo('x');
    expect(toast.mock.calls).toEqual(Array(3).fill(['Чтобы перейти к сообщению, нужна связь.']));
    expect(asked).toEqual([{ anchor: 'x' }, {}, { anchor: 'x' }, {}]);
    arrive('wxy', { anchor: 'x' });
    expect(scrollToMessage).not.toHaveBeenCalled();
  });

  test('the newest page comes into the list that shows, and a jump begins another', () => {
    const { travel, arrive } = setUp();
    const lists = [1, 3].flatMap((generation) => {
      travel.jumpTo('x');
      const there = arrive('wxy', { anchor: 'x' }, generation);
      travel.goToLatest();
      return [there, arrive('abc', {}, generation + 1)];
    });
    expect(lists).toEqual([1, 1, 3, 3]);
  });

  test('the bar leads through the pins, and round again', () => {
    const { travel } = setUp();
    const pins = [...'cab'].map((id) => ({ id, text: '', pinnedAt: 1 }));
    const press = () => {
      travel.nextPin(pins);
      return travel.view.get().highlight?.id;
    };
    expect([press(), press(), press(), press()]).toEqual([...'cabc']);
  });
});

test('a far row is tried for twelve times', () => {
  const list = { scrollToOffset: jest.fn(), topOf: () => ({ offset: 2000, exact: false }) };
  const scrolling = createHistoryScrolling(() => ({
    list,
    rows: messagesOf('ab'),
    bottom: 80,
    active: true,
    onReachEdge: jest.fn(),
  }));
  scrolling.measure({ offset: 2400, viewport: 700, content: 3200 });
  scrolling.scrollToMessage('b', true, 74);
  jest.runAllTimers();
  expect(list.scrollToOffset.mock.calls).toEqual(Array(12).fill([1374, false]));
});

test('a long page asks for another once the reader moves on, in whatever way', () => {
  const asked: string[] = [];
  let top = 1500;
  const scrolling = createHistoryScrolling(() => ({
    list: { scrollToOffset: jest.fn(), topOf: () => ({ offset: top, exact: true }) },
    rows: messagesOf('ab'),
    bottom: 80,
    active: true,
    onReachEdge: (direction) => asked.push(direction),
  }));
  const standsAt = (offset: number) => {
    scrolling.measure({ offset, viewport: 700, content: 2600 });
    scrolling.checkEdges();
    return asked.splice(0).join();
  };
  expect([0, 60, 900].map(standsAt)).toEqual(['', '', 'older,newer']);
  scrolling.scrollToMessage('a', true, 74);
  expect([700, 874].map(standsAt)).toEqual(['', '']);
  jest.runAllTimers();
  expect(asked).toEqual([]);
  expect([0, 874].map(standsAt)).toEqual(['newer', '']);
  scrolling.scrollToEnd();
  expect(standsAt(0)).toBe('');

  // Beside an end of what is loaded the list can't move on.
  const jumpTo = (row: number, offset: number) => {
    top = row;
    scrolling.scrollToMessage('a', true, 74);
    scrolling.measure({ offset });
    jest.runAllTimers();
    return asked.splice(0).join();
  };
  expect([jumpTo(2510, 1880), jumpTo(400, 0)]).toEqual(['older', 'newer']);
});

test('a message is reached once its end is on the screen', () => {
  const rows = messagesOf('dcba');
  // Each is 300 high, and the list has not drawn the oldest.
  const list = {
    scrollToOffset: jest.fn(),
    topOf: (index: number) => ({ offset: 80 + 300 * (index + 1), exact: index < 3 }),
  };
  const scrolling = createHistoryScrolling(() => ({
    list,
    rows,
    bottom: 80,
    active: true,
    onReachEdge: jest.fn(),
  }));
  const reachedAt = (offset: number) => {
    scrolling.measure({ offset, viewport: 700, content: 1300 });
    return rows.flatMap(({ id }) => (scrolling.hasReached(id) ? id : [])).join('');
  };
  expect([0, 79, 80, 379, 380, 2000].map(reachedAt)).toEqual(['dcba', 'dcba', 'cba', 'cba', 'ba', '']);
  expect(scrolling.hasReached('elsewhere')).toBe(false);
});

test("further up, the partner's message moves nothing and one's own leads down", () => {
  const history = { scrollToEnd: jest.fn(), scrollToMessage: jest.fn(), hasReached: () => false };
  const around = {
    history,
    active: true,
    reduced: false,
    newer: false,
    searching: false,
    highlighted: false,
  };
  const following = createScrollFollowing(() => around);
  const at = (distance: number) => {
    following.scrolled({ y: 2300 - distance, height: 700, content: 3000 });
    return { button: following.view.get().latestButtonShown, newest: following.showsNewest() };
  };
  expect([0, 150, 500, 100, 70, 500].map(at)).toEqual([
    { button: false, newest: true },
    { button: false, newest: false },
    { button: true, newest: false },
    { button: true, newest: false },
    { button: false, newest: true },
    { button: true, newest: false },
  ]);
  following.arrived(false);
  following.resized({ y: 1800, height: 700, content: 3050 });
  expect(history.scrollToEnd).not.toHaveBeenCalled();
  following.arrived(true);
  expect(history.scrollToEnd).toHaveBeenCalledWith({ animated: true });
});

/** `scrollFollowing` in an open dialogue, without a search, a jump or messages that are still to be loaded. */
function followNewest() {
  const scrollToEnd = jest.fn();
  const following = createScrollFollowing(() => ({
    history: { scrollToEnd, scrollToMessage: jest.fn(), hasReached: () => false },
    active: true,
    reduced: false,
    newer: false,
    searching: false,
    highlighted: false,
  }));
  return { following, scrollToEnd };
}

test('a new list begins at its newest end, wherever the reader was in the one before', () => {
  const { following, scrollToEnd } = followNewest();
  following.letGo();
  following.scrolled({ y: 1800, height: 700, content: 3000 });
  expect(following.view.get().historyLift).toBe(false);
  following.laidOut({ y: 0, height: 700, content: 0 });
  expect(following.view.get()).toEqual({ latestButtonShown: false, newestInView: true, historyLift: true });
  following.arrived(false);
  expect(scrollToEnd).toHaveBeenCalledWith({ animated: true });
});

test('rows that are measured further up take nobody back who has only begun to move', () => {
  const { following, scrollToEnd } = followNewest();
  following.letGo();
  following.scrolled({ y: 2247, height: 700, content: 3000 });
  following.resized({ y: 2260, height: 700, content: 3013 });
  expect(scrollToEnd).not.toHaveBeenCalled();
  following.arrived(false);
  expect(scrollToEnd).toHaveBeenCalledWith({ animated: true });
});

test('the reader at the newest end stays there while a phone glides down to what has come', () => {
  const { following, scrollToEnd } = followNewest();
  const viewport = 700;
  let content = 3000;
  const at = (offset: number) => ({ y: content - viewport - offset, height: viewport, content });
  const seen = () => ({ ...following.view.get(), newest: following.showsNewest() });
  following.letGo();
  following.scrolled(at(500));
  following.scrolled(at(0));
  const atNewest = seen();
  expect(atNewest).toMatchObject({ latestButtonShown: false, historyLift: true, newest: true });

  // Two photos, the second while the list is still on its way to the first.
  for (const [known, ...offsets] of [
    [0, 300, 250],
    [250, 550, 200, 0],
  ] as const) {
    scrollToEnd.mockClear();
    following.arrived(false);
    content += 300;
    following.resized(at(known));
    expect(scrollToEnd).toHaveBeenCalledWith({ animated: true });
    for (const offset of offsets) {
      following.scrolled(at(offset));
      expect(seen()).toEqual(atNewest);
    }
  }

  // If the list doesn't reach the newest end, the reader isn't there any more.
  following.resized(at(0));
  following.scrolled(at(300));
  jest.runAllTimers();
  expect(seen()).toMatchObject({ latestButtonShown: true, newest: false });
});
