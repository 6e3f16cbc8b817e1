import { createContext } from 'react';

/**
 * The references of every `BlurTarget` that a view lies in, within its own window. A `LiveBlur` there must not show any
 * of them, since it would have to draw itself.
 */
export const TargetsAround = createContext<readonly unknown[]>([]);
