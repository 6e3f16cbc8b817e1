export const takesLateFonts: boolean = true;
