/*
 * Renders Experience inside MadeUpPair, without props or state of its own.
 */
import { MadeUpPair } from '@/e2e/gallery/MadeUpPair';
import { Experience } from '@/shell/experience/Experience';

export default function MainScreen() {
  return (
    <MadeUpPair>
      <Experience />
    </MadeUpPair>
  );
}
