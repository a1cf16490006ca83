import { useTranslate } from '../../messages/useTranslate.ts';
import { Dialog } from '../../ui-kit/dialog/Dialog.tsx';
import type { EntrypointErrorViewProps } from '../catalog/entrypoint.ts';
import { EntrypointErrorView, failureMessageOf } from './EntrypointErrorView.tsx';
import { FailureView } from './failureView.ts';
import { useNavigation } from './NavigationProvider.tsx';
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
        frame={({ children }) => <div className="tamb-overlay-view">{children}</div>}
        animate={transition && ((view) => animated(view, { enter, exit, update }))}
      />
    </FailureView>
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
        <Dialog.Close />
      </Dialog.Header>
      <Dialog.Content>
        <EntrypointErrorView {...props} />
      </Dialog.Content>
    </Dialog.Root>
  );
}
