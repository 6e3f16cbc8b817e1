/** Deselects the text that is selected on the page. A phone selects none by itself. */
export function clearTextSelection(): void {}
