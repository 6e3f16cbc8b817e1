/** Has the browser ask before it leaves the page, until the returned function is called. */
export function guardUnload(): () => void {
  const ask = (event: Event) => event.preventDefault();
  window.addEventListener('beforeunload', ask);
  return () => window.removeEventListener('beforeunload', ask);
}
