/*
 * Installs an update in the live catalogue while the hook is mounted, and compares the objects
 * that it returns before and after.
 */
import { act, renderHook } from '@testing-library/react-native';
import { installCatalogueUpdate } from '@/domain/catalogue/catalogueUpdate';
import { catalogueMaterials } from '@/domain/catalogue/liveCatalogue';
import { useCatalogue } from './useCatalogue';

test('the catalogue is another object after an update, and only then', () => {
  const { id = '', title } = catalogueMaterials[0] ?? {};
  const { result, rerender } = renderHook(useCatalogue);
  const first = result.current;
  // A render without an update must give the same object, or whatever depends on it would be
  // worked out anew.
  rerender(undefined);
  expect(result.current).toBe(first);

  act(() => installCatalogueUpdate({ version: 1, materials: [{ id, material: { title: 'Новое' } }] }));
  expect(result.current.material(id)?.title).toBe('Новое');
  // The earlier object keeps the old title: an update doesn't change it in place.
  expect(first.material(id)?.title).toBe(title);
});
