import { type ReactNode, useMemo } from 'react';
import { IconButton } from '../platform/ui-kit/buttons/IconButton.tsx';
import { KitDialog } from '../platform/app-kit/dialog/KitDialog.tsx';
import { useTranslate } from '../platform/messages/useTranslate.ts';
import { useNavigation } from '../platform/navigation/views/NavigationProvider.tsx';
import { Icon } from '../platform/ui-kit/icon/Icon.tsx';
import { SettingsSurface } from '../settings-rows/notices.tsx';
import { SettingsPresentationProvider } from '../settings-rows/presentation.tsx';
import { promoteSettingsDialog, releaseLayer } from '../settings-rows/scaleLayer.ts';
import { text } from './messages.ts';
import { type PaneEntry, panes } from './panes.ts';
import './settingsFrame.css';

function promoteWhileScaling(dialog: HTMLElement | null): void {
  if (!dialog) return;
  promoteSettingsDialog(dialog);
  const ends = dialog.getAnimations().map(({ finished }) => finished);
  void Promise.allSettled(ends).then(() => releaseLayer(dialog));
}

/** The settings take the whole window: the panes' names on one side, the shown pane on the other. */
export function SettingsFrame({ shown, children }: { shown: PaneEntry; children: ReactNode }) {
  const say = useTranslate();
  const navigation = useNavigation();
  const presentation = useMemo(() => ({ close: () => navigation.pop('overlay') }), [navigation]);
  return (
    <KitDialog
      open
      ref={promoteWhileScaling}
      className="tamb-settings-dialog"
      aria-label={say(text.settings)}
      initialFocus="first-control"
      disablePointerDismissal
      onClose={presentation.close}
    >
      <nav className="tamb-settings__nav" aria-label={say(text.settings)}>
        <header>
          <IconButton
            variant="ghost"
            icon="arrow-left"
            aria-label={say(text.close)}
            onClick={presentation.close}
          />
          {say(text.settings)}
        </header>
        {panes.map((entry) => (
          <button
            key={entry.pane}
            type="button"
            aria-current={entry === shown ? 'page' : undefined}
            onClick={() => void navigation.open(entry.entrypoint.link({}))}
          >
            <Icon name={entry.icon} />
            {say(entry.title)}
          </button>
        ))}
      </nav>
      <div key={shown.pane} className="tamb-settings__pane">
        <div>
          <h1>{say(shown.title)}</h1>
          <SettingsPresentationProvider presentation={presentation}>
            <SettingsSurface>{children}</SettingsSurface>
          </SettingsPresentationProvider>
        </div>
      </div>
    </KitDialog>
  );
}
