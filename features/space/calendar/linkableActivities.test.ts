/*
 * Checks both settings of the adult flag against the current catalogue, so the first expectation
 * fails if that holds no adult scenario.
 */
import { catalogueMaterial, materialAdult } from '@/domain/catalogue/liveCatalogue';
import { linkableActivities } from './linkableActivities';

const isAdult = ({ id }: { id: string }) => {
  const material = catalogueMaterial(id);
  return material !== undefined && materialAdult(material);
};

test('adult scenarios are offered only to those who see adult content', () => {
  expect(linkableActivities(true).some(isAdult)).toBe(true);
  expect(linkableActivities(false).some(isAdult)).toBe(false);
});
