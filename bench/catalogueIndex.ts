import { buildCatalogue } from '@/domain/catalogue/buildCatalogue';
import { authoredCatalogue } from '@/domain/catalogue/data';
import type { CatalogueData } from '@/domain/catalogue/types';
import { median } from './median';
import type { Result } from './run';

/** The index is built while the application starts, so it may cost little more than reading the data. */
export function run(): Result[] {
  const json = JSON.stringify(authoredCatalogue);
  const parse: number[] = [];
  const build: number[] = [];
  // In turns, so that a busy machine slows both down alike.
  for (let i = 0; i < 200; i++) {
    const start = performance.now();
    const data: CatalogueData = JSON.parse(json);
    const parsed = performance.now();
    buildCatalogue(data);
    parse.push(parsed - start);
    build.push(performance.now() - parsed);
  }
  return [{ name: 'catalogue index / parsing its data', ratio: median(build) / median(parse), limit: 3 }];
}
