import { Activity, type ComponentType, useReducer } from 'react';
import { isMissingCode } from '../../lazyModule.tsx';
import { BoundaryTrace } from './BoundaryTrace.tsx';
import { EntrypointErrorBoundary } from './EntrypointErrorBoundary.tsx';
import { useNavigationRuntime, useNavigationView } from './NavigationProvider.tsx';
import { type FramedView, SurfaceStack } from './SurfaceStack.tsx';
import { animated, type SurfaceTransition } from './surfaceTransition.tsx';
import './surfaces.css';

export interface HomeSurfaceProps {
  /** What the window shows while nothing lies over it. */
  Home: ComponentType;
  transition?: SurfaceTransition;
}

/** The home view, which stays mounted, and the workspace over it. */
export function HomeSurface({ Home, transition }: HomeSurfaceProps) {
  const { catalog, onEntrypointError } = useNavigationRuntime();
  const { workspace } = useNavigationView();
  const [attempt, tryAgain] = useReducer((count: number) => count + 1, 0);
  const top = workspace.at(-1);
  const isVisible = !top || catalog.entrypointsById[top.entrypointId]?.viewBoundary === 'home';
  const home = (
    <Activity name="skev:home" mode={isVisible ? 'visible' : 'hidden'}>
      <EntrypointErrorBoundary
        failed="view"
        // If a second try doesn't help, reloading the page may: after an update, that brings the new version's code.
        onRetry={(error) => (attempt > 0 || isMissingCode(error) ? location.reload() : tryAgain())}
        onCaught={(error) =>
          onEntrypointError({ entrypointId: 'home', surface: 'home', phase: 'render', error })
        }
      >
        <BoundaryTrace id="home">
          <Home key={attempt} />
        </BoundaryTrace>
      </EntrypointErrorBoundary>
    </Activity>
  );
  const views = <SurfaceStack name="workspace" frame={WorkspaceFrame} />;
  const { enter = 'auto', exit = 'auto', update = 'auto' } = transition ?? {};
  return (
    <>
      {transition ? animated(home, { enter, exit }) : home}
      {transition ? animated(views, { enter, exit, update }) : views}
    </>
  );
}

function WorkspaceFrame({ link, isTop, children }: FramedView) {
  return (
    <section className="tamb-workspace-view" data-entrypoint={link.entrypointId} inert={!isTop}>
      {children}
    </section>
  );
}
