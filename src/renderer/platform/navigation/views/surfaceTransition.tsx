import { type ReactNode, ViewTransition, type ViewTransitionClass } from 'react';

/** The classes of the animations with which a surface's views come, go and change. */
export interface SurfaceTransition {
  enter?: ViewTransitionClass;
  exit?: ViewTransitionClass;
  update?: ViewTransitionClass;
}

/** Only what is given a class moves. */
export const animated = (
  view: ReactNode,
  { enter = 'none', exit = 'none', update = 'none' }: SurfaceTransition,
): ReactNode => (
  <ViewTransition default="none" enter={enter} exit={exit} update={update}>
    {view}
  </ViewTransition>
);
