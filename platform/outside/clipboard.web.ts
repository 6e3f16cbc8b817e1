export async function copyText(text: string): Promise<boolean> {
  // Over plain http a browser has no clipboard.
  return (
    navigator.clipboard?.writeText(text).then(
      () => true,
      () => false,
    ) ?? false
  );
}
