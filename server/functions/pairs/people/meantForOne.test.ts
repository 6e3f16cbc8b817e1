/*
 * Plays short stories, written as lines of a person, a verb and an object, against one test
 * server. For each line, tell finds or makes the phone and then moves people between pairs, looks
 * something up in the state, or sends an action built by deeds. The phones and uploaded files of a
 * story are remembered by name until it ends, so a later line can refer to an earlier one. The
 * lines run strictly one after another, and their order carries the meaning.
 */
import { catalogueMaterials, materialAdult } from '@/domain/catalogue/liveCatalogue';
import type { Person } from '@/domain/records/pairState';
import { live, type Phone, startTestServer, type TestServer } from '@/server/testing/testServer';
import type { StoreAction } from '@/store/actions';
import { chatMessage } from '@/store/testing/pairState';

/** What was meant for one person reaches nobody else, and waits for that one. */

let server: TestServer;
beforeAll(async () => {
  server = await startTestServer();
});
afterAll(() => server.close());

/**
 * Nobody in these stories enters a birthday, so the date is one that is not for adults.
 */
const materialId = catalogueMaterials.find((each) => each.date && !materialAdult(each))?.id ?? '';

/** The actions for the verbs in the stories below, such as «Анна writes Ты где?». */
const deeds: Record<string, (name: string, role: Person, uri: string) => StoreAction> = {
  // The text is also the id of the message, so within one story the same words should be written
  // only once.
  writes: (text, from) => ({ type: 'MESSAGE', message: chatMessage({ id: text, from, text }) }),
  // The photo goes without words, so it can be found in a state only by its address.
  sends: (id, from, imageUri) => ({
    type: 'MESSAGE',
    message: chatMessage({ id, from, text: '', imageUri }),
  }),
  // The photo becomes part of a moment instead of a chat message. The difference counts: Анна
  // later finds boat.png, which Олег has kept, but not ring.png, which he has sent to himself.
  keeps: (id, _, uri) => ({
    type: 'MOMENT_SAVE',
    source: { kind: 'own', id },
    answer: id,
    photos: [{ id, uri }],
  }),
  notes: (title) => ({ type: 'NOTE_SAVE', note: { id: title, title, text: '', color: '' } }),
  // The same id as in notes, so «hides» after «notes» makes the existing note private, and does
  // not add another.
  hides: (title) => ({
    type: 'NOTE_SAVE',
    note: { id: title, title, text: '', color: '', visibility: 'private' },
  }),
  discards: (id) => ({ type: 'NOTE_DELETE', id }),
  deletes: (id) => ({ type: 'MESSAGE_DELETE', id }),
  reads: (_, person) => ({ type: 'CHAT_READ', person }),
  // The preparation is the text that the stories look for, and serves as the id too. The date is
  // one day ahead, 86,400,000 milliseconds.
  plans: (preparation) => ({
    type: 'DATE_SURPRISE_CREATE',
    id: preparation,
    materialId,
    preparation,
    scheduledAt: Date.now() + 86_400_000,
    leadMinutes: 60,
    timezone: 'UTC',
  }),
  // The id is the same for everybody, so two people who join both bring an anniversary under it.
  // The dates then show whose is whose: 2020-02-02 for Анна, 2019-01-01 for Глеб.
  celebrates: (isoDate) => ({
    type: 'EVENT_SAVE',
    event: {
      id: 'pair-date:anniversary',
      profileKey: 'anniversary',
      title: 'Вместе',
      date: '',
      isoDate,
      recurrence: 'yearly',
      kind: 'occasion',
    },
  }),
};

/**
 * The maps are made anew for each story, so «Анна» in one story is a different person from «Анна»
 * in the next, with no past from it.
 */
async function tell(story: string[]) {
  const phones = new Map<string, Phone>();
  const phoneOf = async (name: string) => {
    // A phone is made when its name is first mentioned, even if only as somebody's guest, and is
    // the same one from then on.
    const phone = phones.get(name) ?? (await server.newPhone(name));
    phones.set(name, phone);
    return phone;
  };
  // From the name in the story to the address the server gave the upload. The state has the
  // address, not the name.
  const files = new Map<string, string>();
  for (const line of story) {
    // The first two words have no spaces, and the rest of the line is the object. «Анна writes Ты
    // где?» gives «Анна», «writes» and «Ты где?», while «Борис reads» gives an empty object.
    const [, who = '', does = '', what = ''] = /^(\S+) (\S+) ?(.*)$/.exec(line) ?? [];
    const phone = await phoneOf(who);
    // The first person is the host and the second accepts at once, so it is the second who moves.
    if (does === 'invites') {
      const guest = await phoneOf(what);
      await guest.call('invite_accept', await phone.call('invite_create'));
    } else if (does === 'answers') {
      // The step that gives a pair a past. Stories without it are about somebody who was silent,
      // and there the words wait for that person.
      await live(phone, await phoneOf(what));
    } else if (does === 'leaves') {
      // The preview is passed on as a whole, with the action and the word to confirm it placed
      // after it.
      const plan = await phone.call('account_action_preview');
      const requestId = crypto.randomUUID();
      await phone.call('account_action', { ...plan, action: 'leave', word: 'покинуть', requestId });
    } else if (does === 'finds' || does === 'misses') {
      const { state } = await phone.call('bootstrap');
      // The search covers the whole state as JSON, so words that leak into any part of it are
      // noticed, not only those in the chat. This is also why a story can look for a key with its
      // value, as in "togetherSince":"2019-01-01".
      const finds = JSON.stringify(state).includes(files.get(what) ?? what);
      // The line is on both sides, so a failure shows which step of the story went wrong. For
      // «Дима misses ring.png» both sides have to end in «false».
      expect(`${line}: ${finds}`).toBe(`${line}: ${does === 'finds'}`);
    } else {
      // Asked for at each action, because the role and the companion change whenever somebody
      // joins or leaves.
      const { role, companion: to } = (await phone.call('bootstrap')).pair;
      if (does === 'sends' || does === 'keeps') {
        // Random content, so that each upload is a different file even where two stories use the
        // same name. It has to be done before the action is built, which needs the address.
        const upload = { base64: btoa(crypto.randomUUID()), mimeType: 'image/png' };
        files.set(what, (await phone.call('media', upload)).uri);
      }
      const action = deeds[does]?.(what, role, files.get(what) ?? '');
      // A verb that is not in deeds gives no action. The story then stops with the line itself as
      // the message, so a misspelt verb cannot pass unnoticed.
      if (!action) throw new Error(line);
      // The companion is added here for every verb, which is how each action says whom it was
      // meant for.
      await phone.send({ ...action, to });
    }
  }
}

// Each key becomes the name of a test and its list the story, so one broken story does not keep
// the others from running.
test.each(
  Object.entries({
    'a photo for somebody who never answered': [
      'Анна invites Глеб',
      'Анна sends ring.png',
      'Глеб finds ring.png',
      'Глеб leaves',
      'Анна invites Дима',
      'Дима misses ring.png',
      'Дима leaves',
      'Глеб invites Анна',
      'Глеб finds ring.png',
    ],
    'the same, after a past with somebody else': [
      'Анна invites Борис',
      'Борис answers Анна',
      'Борис leaves',
      'Анна invites Глеб',
      'Анна sends ring.png',
      'Глеб leaves',
      'Борис invites Анна',
      'Борис misses ring.png',
    ],
    'a photo that somebody has sent to themselves after a past': [
      'Олег sends sea.png',
      'Вера invites Олег',
      'Вера finds sea.png',
      'Вера answers Олег',
      'Олег leaves',
      'Олег finds sea.png',
      'Олег sends ring.png',
      'Олег keeps boat.png',
      'Анна invites Олег',
      'Анна misses sea.png',
      'Анна misses ring.png',
      'Анна finds boat.png',
    ],
    'what was written while waiting for somebody with whom there is a past now': [
      'Анна notes Что подарить Борису',
      'Анна writes Скорее бы',
      'Борис invites Анна',
      'Борис finds Что подарить Борису',
      'Борис answers Анна',
      'Анна leaves',
      'Анна invites Глеб',
      'Глеб misses Что подарить Борису',
      'Глеб misses Скорее бы',
      'Глеб leaves',
      'Борис invites Анна',
      'Анна finds Что подарить Борису',
    ],
    'what was written between two times with the same one': [
      'Анна invites Борис',
      'Борис answers Анна',
      'Анна leaves',
      'Анна writes Скучаю по Борису',
      'Борис invites Анна',
      'Анна leaves',
      'Анна finds Скучаю по Борису',
      'Анна invites Глеб',
      'Глеб misses Скучаю по Борису',
    ],
    'a note that was made private in another pair': [
      'Анна notes Что подарить',
      'Глеб invites Анна',
      'Анна hides Что подарить',
      'Глеб misses Что подарить',
      'Глеб leaves',
      'Анна finds Что подарить',
      'Анна invites Дима',
      'Дима misses Что подарить',
    ],
    'a private note that was deleted': [
      'Анна notes Что подарить',
      'Глеб invites Анна',
      'Анна hides Что подарить',
      'Глеб leaves',
      'Анна discards Что подарить',
      'Анна invites Дима',
      'Дима misses Что подарить',
    ],
    'a note that was made private and has gone with whose it is': [
      'Анна invites Борис',
      'Борис answers Анна',
      'Анна notes Что подарить',
      'Борис reads',
      'Анна hides Что подарить',
      'Борис misses Что подарить',
      'Анна leaves',
      'Анна finds Что подарить',
      'Борис misses Что подарить',
    ],
    'a word to the wrong person, after months alone': [
      'Гриша writes Купить хлеб',
      'Гриша notes Ремонт',
      'Анна invites Гриша',
      'Гриша writes Кто здесь?',
      'Анна leaves',
      'Гриша finds Купить хлеб',
      'Гриша finds Ремонт',
      'Анна finds Кто здесь?',
      'Анна misses Ремонт',
      'Анна invites Дима',
      'Дима misses Кто здесь?',
      'Дима leaves',
      'Гриша invites Анна',
      'Гриша finds Кто здесь?',
      'Анна misses Купить хлеб',
    ],
    'words to a silent host who had talked to themselves, and goes on': [
      'Анна writes Скорее бы',
      'Гриша writes Купить хлеб',
      'Анна invites Гриша',
      'Гриша writes Привет',
      'Гриша sends sea.png',
      'Гриша leaves',
      'Анна finds Привет',
      'Анна writes Куда ты?',
      'Гриша writes Ау',
      'Анна invites Гриша',
      'Гриша finds sea.png',
      'Гриша finds Скорее бы',
      'Гриша finds Куда ты?',
      'Гриша misses Ау',
      'Анна misses Купить хлеб',
    ],
    'words to two who were silent, one after the other': [
      'Вера writes Купить хлеб',
      'Анна invites Вера',
      'Вера writes Привет, Анна',
      'Анна leaves',
      'Вера invites Глеб',
      'Глеб misses Привет, Анна',
      'Глеб finds Купить хлеб',
      'Вера writes Привет, Глеб',
      'Глеб leaves',
      'Вера finds Купить хлеб',
      'Вера invites Анна',
      'Анна finds Привет, Анна',
      'Анна misses Привет, Глеб',
      'Анна leaves',
      'Глеб invites Вера',
      'Глеб finds Привет, Глеб',
      'Глеб misses Привет, Анна',
    ],
    'a secret date': [
      'Глеб invites Анна',
      'Анна plans Надень синюю рубашку',
      'Анна leaves',
      'Анна invites Дима',
      // Otherwise Дима would be invited to the date that was planned for Глеб.
      'Анна misses Надень синюю рубашку',
    ],
    'a secret date that arrives when its guest has gone without an answer': [
      'Анна invites Борис',
      'Анна writes Ты где?',
      'Борис leaves',
      'Анна plans Возьми тёплые носки',
      'Анна finds Возьми тёплые носки',
      'Анна invites Глеб',
      'Анна misses Возьми тёплые носки',
      'Глеб leaves',
      'Борис invites Анна',
      'Анна finds Возьми тёплые носки',
      'Борис misses Возьми тёплые носки',
    ],
    'words to somebody who was silent': [
      'Анна invites Глеб',
      'Анна writes Ты где?',
      'Глеб leaves',
      'Анна invites Дима',
      'Дима misses Ты где?',
      'Дима leaves',
      'Анна invites Глеб',
      'Анна finds Ты где?',
      'Глеб finds Ты где?',
      'Глеб leaves',
      'Глеб misses Ты где?',
      'Глеб invites Анна',
      'Глеб finds Ты где?',
    ],
    'what a host has made who writes to a silent guest, and goes': [
      'Анна notes Что подарить',
      'Анна invites Глеб',
      'Анна writes Ты где?',
      'Анна leaves',
      'Глеб misses Что подарить',
      'Анна finds Что подарить',
    ],
    'the own date of a guest who has written something': [
      'Анна celebrates 2020-02-02',
      'Глеб celebrates 2019-01-01',
      'Анна invites Глеб',
      'Глеб writes Кто здесь?',
      'Глеб leaves',
      'Глеб finds "togetherSince":"2019-01-01"',
      'Анна finds "togetherSince":"2020-02-02"',
    ],
  }),
)('%s', (_, story) => tell(story));
