import { createContext } from 'react';

export type SurfaceKind = 'bubble' | 'elevated';

/** What the pieces in a surface settle their own look by. */
export interface SurfaceState {
  surface: SurfaceKind;
  hasTitlebar: boolean;
  inset: 'standard' | 'compact';
}

export const SurfaceContext = createContext<SurfaceState>({
  surface: 'bubble',
  hasTitlebar: false,
  inset: 'standard',
});
