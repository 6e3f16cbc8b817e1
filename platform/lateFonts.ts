/** Whether a text takes a face that is loaded after it was drawn. On a phone it stays in the system's for good. */
export const takesLateFonts: boolean = false;
