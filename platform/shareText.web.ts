import { copyText } from './clipboard';

export async function shareText(text: string): Promise<'offered' | 'copied'> {
  if (navigator.share) {
    await navigator.share({ text }).catch((failure) => {
      // The person has changed their mind.
      if (failure.name !== 'AbortError') throw failure;
    });
    return 'offered';
  }
  if (!(await copyText(text))) throw new Error('COPY_FAILED');
  return 'copied';
}
