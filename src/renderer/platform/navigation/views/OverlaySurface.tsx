import { type ReactNode, useCallback } from 'react';
import { useTranslate } from '../../messages/useTranslate.ts';
import { IsClosingContext } from '../../overlays/closingView.ts';
import { Dialog } from '../../ui-kit/dialog/Dialog.tsx';
import type { EntrypointErrorViewProps } from '../catalog/entrypoint.ts';
import { type EntrypointLink, linksEqual } from '../entrypointLink.ts';
import { EntrypointErrorView, failureMessageOf } from './EntrypointErrorView.tsx';
import { FailureView } from './failureView.ts';
import { useNavigation, useNavigationRuntime } from './NavigationProvider.tsx';
import { SurfaceStack } from './SurfaceStack.tsx';
import './surfaces.css';
import { animated, type SurfaceTransition } from './surfaceTransition.tsx';

/** Views over everything else. They bring their own dialogs, so that each can have the form that it needs. */
export function OverlaySurface({ transition }: { transition?: SurfaceTransition }) {
  const { enter = 'auto', exit = 'auto', update = 'auto' } = transition ?? {};
  return (
    <FailureView value={OverlayFailure}>
      <SurfaceStack
        name="overlay"
        frame={({ link, children }) => <OverlayView link={link}>{children}</OverlayView>}
        animate={transition && ((view) => animated(view, { enter, exit, update }))}
      />
    </FailureView>
  );
}

function OverlayView({ link, children }: { link: EntrypointLink; children: ReactNode }) {
  const { store } = useNavigationRuntime();
  const isClosing = useCallback(
    () => !store.getCanonicalSnapshot().surfaces.overlay?.committed.some((open) => linksEqual(open, link)),
    [store, link],
  );
  // On a busy computer, React may take seconds to take a closed view off the screen. Until then, `data-closed` keeps
  // presses from doing again what the view did.
  const markClosed = useCallback(
    (view: HTMLElement | null) =>
      store.subscribe(() =>
        view?.toggleAttribute(
          'data-closed',
          !store.getCanonicalSnapshot().surfaces.overlay?.committed.length,
        ),
      ),
    [store],
  );
  return (
    <IsClosingContext value={isClosing}>
      <div ref={markClosed} className="tamb-overlay-view">
        {children}
      </div>
    </IsClosingContext>
  );
}

/** A view that failed has no dialog, and would say so somewhere behind the window's content. */
function OverlayFailure(props: EntrypointErrorViewProps) {
  const say = useTranslate();
  const { pop } = useNavigation();
  return (
    <Dialog.Root
      open
      size="sm"
      role="alertdialog"
      aria-label={say(failureMessageOf(props.failed))}
      onOpenChange={(isOpen) => !isOpen && pop('overlay')}
    >
      <Dialog.Header>
        <Dialog.Close iconSize={16} />
      </Dialog.Header>
      <Dialog.Content>
        <EntrypointErrorView {...props} />
      </Dialog.Content>
    </Dialog.Root>
  );
}
