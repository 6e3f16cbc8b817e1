import { Lora_400Regular } from '@expo-google-fonts/lora/400Regular';
import { Lora_500Medium } from '@expo-google-fonts/lora/500Medium';
import { Lora_500Medium_Italic } from '@expo-google-fonts/lora/500Medium_Italic';
import { Manrope_400Regular } from '@expo-google-fonts/manrope/400Regular';
import { Manrope_500Medium } from '@expo-google-fonts/manrope/500Medium';
import { Manrope_600SemiBold } from '@expo-google-fonts/manrope/600SemiBold';
import { Manrope_700Bold } from '@expo-google-fonts/manrope/700Bold';
import { iconFonts } from './icons/fontGlyphs';

/** The fonts of the sign-in pages and the onboarding. A browser fetches them before the others. */
export const firstFaces = ['Lora_400Regular', 'Manrope_400Regular', 'Manrope_600SemiBold'] as const;

/** All fonts, for texts and icons. A phone draws no screen before they are loaded. */
export const faces = {
  Manrope_400Regular,
  Manrope_500Medium,
  Manrope_600SemiBold,
  Manrope_700Bold,
  Lora_400Regular,
  Lora_500Medium,
  Lora_500Medium_Italic,
  ...iconFonts,
};
