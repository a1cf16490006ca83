import { type ReactNode, useMemo } from 'react';
import { useTranslate } from '../platform/messages/useTranslate.ts';
import { useNavigation } from '../platform/navigation/views/NavigationProvider.tsx';
import { SettingsSurface } from '../settings-rows/notices.tsx';
import { SettingsPresentationProvider } from '../settings-rows/presentation.tsx';
import { WindowFrame, WindowPlace } from '../settings-rows/WindowFrame.tsx';
import { text } from './messages.ts';
import { type PaneEntry, panes } from './panes.ts';
import './settingsFrame.css';

/** The settings take the whole window: the panes' names on one side, the shown pane on the other. */
export function SettingsFrame({ shown, children }: { shown: PaneEntry; children: ReactNode }) {
  const say = useTranslate();
  const navigation = useNavigation();
  const presentation = useMemo(() => ({ close: () => navigation.pop('overlay') }), [navigation]);
  return (
    <WindowFrame
      title={say(text.settings)}
      closeLabel={say(text.close)}
      onClose={presentation.close}
      places={panes.map((entry) => (
        <WindowPlace
          key={entry.pane}
          icon={entry.icon}
          label={say(entry.title)}
          isShown={entry === shown}
          onOpen={() => void navigation.open(entry.entrypoint.link({}))}
        />
      ))}
    >
      <div key={shown.pane} className="tamb-settings__pane">
        <div>
          <h1>{say(shown.title)}</h1>
          <SettingsPresentationProvider presentation={presentation}>
            <SettingsSurface>{children}</SettingsSurface>
          </SettingsPresentationProvider>
        </div>
      </div>
    </WindowFrame>
  );
}
