import { catalogueMaterials, materialAdult } from '@/domain/catalogue/liveCatalogue';
import type { DateSurprise } from '@/domain/records/dates';
import { openTestProject, secrets } from '@/server/hosted/testing/testProject';
import { newPerson, putInPlace, taking } from './hosted';
import { yearsTogether } from './pairs/yearsTogether';
import type { Result } from './run';

/**
 * The database tells the server for which people something is due, and names at most so many in one request: see
 * `private.call_clock`.
 */
const PORTION = 40;
const COUPLES = PORTION / 2;

/**
 * What it costs when the secret dates of many couples fall due in the same minute. The hosted service ends an instance
 * after 2 seconds of processor time.
 */
export async function run(): Promise<Result[]> {
  const now = Date.now();
  const date: DateSurprise = {
    id: 'secret',
    materialId: catalogueMaterials.find((material) => material.date && !materialAdult(material))?.id ?? '',
    createdBy: 'me',
    preparation: 'Тёплые носки',
    timezone: 'Europe/Moscow',
    createdAt: now - 1000,
    remindAt: now - 1,
    scheduledAt: now + 3_600_000,
  };
  const past = { ...yearsTogether(1, now), dateSurprises: [date] };
  const project = await openTestProject();
  try {
    const at = await project.start('brenta');
    const people: string[] = [];
    for (let couple = 0; couple < COUPLES; couple += 1) {
      const [anna, boris] = [await newPerson(project, at), await newPerson(project, at)];
      const { code } = await anna.call(at, 'invite_create');
      await boris.call(at, 'invite_accept', { code });
      await boris.call(at, 'push_token', { token: boris.id, metricsPlatform: 'android' });
      await boris.send(at, { type: 'NOTIFICATIONS', enabled: true });
      await putInPlace(project, anna.id, past);
      people.push(anna.id);
    }
    const called = await project.start('brenta');
    const tell = (due: string[]) =>
      taking(called, ({ url }) =>
        fetch(`${url}/clock`, {
          method: 'POST',
          headers: { 'X-Clock-Secret': secrets.clock },
          body: JSON.stringify({ people: due }),
        }),
      );
    // Each call is about half of `COUPLES`, which is a quarter of `PORTION`. Only the first call takes longer, since the
    // instance is new. So a whole portion takes `first` and three times `later`.
    const [first, later] = [await tell(people.slice(0, COUPLES / 2)), await tell(people.slice(COUPLES / 2))];
    const told = project.receivers.at('/push').flatMap(({ body }) => body).length;
    if (told !== COUPLES) throw new Error(`Only ${told} of ${COUPLES} were told.`);
    return [
      {
        name: `seconds for the secret dates of ${PORTION} couples, one year together`,
        ratio: (first + 3 * later) / 1000,
        limit: 1.5,
      },
    ];
  } finally {
    await project.close();
  }
}
