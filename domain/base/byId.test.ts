import { byId } from './byId';

test('finds the first with an id, also in a long list that has changed since', () => {
  const items = Array.from({ length: 200 }, (_, place) => ({ id: `${place % 150}`, place }));
  expect(byId(items, '7')).toBe(items[7]);
  expect(byId(items, '200')).toBeUndefined();
  expect(byId(items, undefined)).toBeUndefined();

  items[7] = { id: '7', place: -1 };
  items.push({ id: 'new', place: 200 });
  items.splice(10, 1);
  expect(byId(items, '7')).toBe(items[7]);
  expect(byId(items, 'new')?.place).toBe(200);
  expect(byId(items, '20')?.place).toBe(20);
});
