import { IconButton } from '../../platform/ui-kit/buttons/IconButton.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { UpdateDot } from '../../updates/lateViews.tsx';
import { text } from '../sidebar/messages.ts';
import { useShellFrame } from './shellFrame.ts';
import { sidebarToggleButton } from './sidebarToggleButton.ts';

/** The way back to a sidebar that is hidden. It lies over the start of the chat's header. */
export function SidebarOpener() {
  const say = useTranslate();
  const { toggleSidebar } = useShellFrame();
  return (
    <div className="tamb-shell__leading-controls">
      <IconButton
        {...sidebarToggleButton}
        variant="ghost"
        size="lg"
        icon="layout-sidebar-left"
        aria-label={say(text.showSidebar)}
        onClick={() => toggleSidebar('rail')}
      />
      <UpdateDot />
    </div>
  );
}
