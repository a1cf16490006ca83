import { createContext } from 'react';

export type SurfaceKind = 'bubble' | 'elevated';

/** Tells the parts of a surface how to look. */
export const SurfaceContext = createContext<SurfaceKind>('bubble');
