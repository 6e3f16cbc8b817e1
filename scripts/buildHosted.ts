/*
 * Writes the hosted project into `FOLDER`, resolved from the working directory, and reports it
 * only once the writing has succeeded.
 */
import { resolve } from 'node:path';
import { command } from './command';
import { writeHostedProject } from './hostedProject';

const FOLDER = 'dist/hosted/supabase';

command(async () => {
  await writeHostedProject(resolve(FOLDER));
  console.log(`${FOLDER} is built. docs/hosting.md says how to deploy it.`);
});
