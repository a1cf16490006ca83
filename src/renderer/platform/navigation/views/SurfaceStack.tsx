import { Activity, Fragment, type ReactNode, Suspense } from 'react';
import type { EntrypointLink } from '../entrypointLink.ts';
import { stackIn } from '../state/publishedView.ts';
import { EntrypointView } from './EntrypointView.tsx';
import { LoadingFallback } from './LoadingFallback.tsx';
import { layersOf } from './layers.ts';
import { useNavigationRuntime, useNavigationView } from './NavigationProvider.tsx';

export interface FramedView {
  link: EntrypointLink;
  /** Whether it is the uppermost view of its surface. */
  isTop: boolean;
  children: ReactNode;
}

export interface SurfaceStackProps {
  name: string;
  frame(view: FramedView): ReactNode;
  animate?: ((view: ReactNode) => ReactNode) | undefined;
}

/** The views of a surface, on top of each other. */
export function SurfaceStack({ name, frame, animate = (view) => view }: SurfaceStackProps) {
  const { catalog } = useNavigationRuntime();
  const view = useNavigationView();
  const stack = stackIn(view, name);
  const top = stack.at(-1);
  const hasLayers = (catalog.surfaces.keep[name] ?? 0) > 0;
  const layers = layersOf(catalog, stack, hasLayers ? (view.recent[name] ?? []) : []);
  const fallback =
    top &&
    frame({ link: top, isTop: true, children: <LoadingFallback link={top} boundary={top.entrypointId} /> });
  return (
    <Suspense fallback={fallback}>
      {layers.map(({ key, link, isShown, isTop }) => {
        const framed = animate(frame({ link, isTop, children: <EntrypointView link={link} /> }));
        return hasLayers ? (
          <Activity key={key} mode={isShown ? 'visible' : 'hidden'}>
            {framed}
          </Activity>
        ) : (
          <Fragment key={key}>{framed}</Fragment>
        );
      })}
    </Suspense>
  );
}
