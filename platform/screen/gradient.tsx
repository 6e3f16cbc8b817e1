/*
 * Passes on Expo's gradient under the type that its users share.
 */
import { LinearGradient as Gradient, type LinearGradientProps } from 'expo-linear-gradient';
import type { ComponentType } from 'react';

export type { LinearGradientProps };

export const LinearGradient: ComponentType<LinearGradientProps> = Gradient;
