import { createContext } from 'react';

export type SurfaceKind = 'bubble' | 'elevated';

/** By which the pieces in a surface settle their own look. */
export const SurfaceContext = createContext<SurfaceKind>('bubble');
