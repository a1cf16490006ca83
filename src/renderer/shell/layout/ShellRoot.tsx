import type { ClipboardEventHandler, MouseEvent, ReactNode, Ref } from 'react';
import { useShellRegion } from '../../platform/overlays/shellRegion.ts';
import { useResolvedTheme } from '../../platform/theme/useResolvedTheme.ts';
import './shellRoot.css';
import { useWindowChrome, WindowControlsRoom } from './WindowChrome.tsx';

export interface ShellRootProps {
  /** One element, which has its own width. Null in a window without a sidebar. */
  sidebar: ReactNode;
  /** Over the whole width of the content, above it. */
  banner?: ReactNode;
  children?: ReactNode;
  isWindowDragSuppressed?: boolean;
  /** `held`: a thread stays beside its chat, and a press on the frame leaves the focus where it is. */
  taskThreadLayout?: string | null;
  leadingControls?: 'over-chat' | 'over-chat-with-tasks' | 'over-rail' | null;
  isEmpty?: boolean;
  isLoading?: boolean;
  onCopy?: ClipboardEventHandler;
  shellRootRef?: Ref<HTMLDivElement>;
}

const flag = (isSet: boolean | undefined) => (isSet ? '' : undefined);

function keepFocus(event: MouseEvent) {
  if (event.target === event.currentTarget) event.preventDefault();
}

/** The frame of a window: the list of Bots, and beside it what was chosen there. */
export function ShellRoot(props: ShellRootProps) {
  const { sidebar, banner, children, taskThreadLayout, leadingControls, onCopy, shellRootRef } = props;
  const { isTitlebarVisible, isWindowControlsVisible, isFullscreen } = useWindowChrome();
  return (
    <div
      ref={shellRootRef}
      className="tamb-shell"
      role="presentation"
      data-theme={useResolvedTheme()}
      data-no-sidebar={flag(!sidebar)}
      data-titlebar={flag(isTitlebarVisible)}
      data-window-controls={flag(isWindowControlsVisible)}
      data-fullscreen={flag(isFullscreen)}
      data-drag-suppressed={flag(props.isWindowDragSuppressed)}
      data-leading-controls={leadingControls ?? undefined}
      data-empty={flag(props.isEmpty)}
      data-loading={flag(props.isLoading)}
      onCopy={onCopy}
      onMouseDown={taskThreadLayout === 'held' ? keepFocus : undefined}
    >
      {sidebar ?? <div aria-hidden />}
      <div className="tamb-shell__content" {...useShellRegion('chat')}>
        {banner}
        {children}
      </div>
      {isWindowControlsVisible && <WindowControlsRoom />}
    </div>
  );
}
