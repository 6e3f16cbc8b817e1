/**
 * Something that the person at the keyboard can mend: a taken port, a missing right.
 * The commands show its message alone, so it is one whole sentence that says what to do.
 */
export class Problem extends Error {}
