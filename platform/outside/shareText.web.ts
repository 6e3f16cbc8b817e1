import { copyText } from './clipboard';
import type { SharedText } from './shareText';

export type { SharedText };

/** Leaves out the `url`. It is the address of a picture, and works only inside this page. */
export async function shareText(
  text: string,
  { title }: { title?: string; url?: string } = {},
): Promise<SharedText> {
  if (navigator.share) {
    return navigator.share({ title, text }).then(
      () => 'offered',
      (failure) => {
        if (failure.name === 'AbortError') return 'declined';
        throw failure;
      },
    );
  }
  if (!(await copyText(text))) throw new Error('COPY_FAILED');
  return 'copied';
}
