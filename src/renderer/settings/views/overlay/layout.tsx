import { Fragment, useCallback, useMemo, useRef, useState } from 'react';
import type { EntrypointLayoutProps } from '../../../platform/navigation/catalog/entrypoint.ts';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { useNavigation } from '../../../platform/navigation/views/NavigationProvider.tsx';
import { SettingsSurface } from '../../../settings-rows/notices.tsx';
import { type PaneSection, PaneSectionsContext } from '../../../settings-rows/paneSections.ts';
import { SettingsPresentationProvider } from '../../../settings-rows/presentation.tsx';
import { WindowFrame, WindowPlace } from '../../../settings-rows/WindowFrame.tsx';
import { UpdateDot } from '../../../updates/lateViews.tsx';
import { text } from './messages.ts';
import { PaneSections } from './PaneSections.tsx';
import { panes } from '../../panes.ts';
import './layout.css';

/** The settings take the whole window: the panes' names on one side, the shown pane on the other. */
export default function SettingsLayout({ activeChild, children }: EntrypointLayoutProps) {
  const shown = panes.find(({ entrypoint }) => entrypoint === activeChild) ?? panes[0]!;
  const say = useTranslate();
  const navigation = useNavigation();
  const presentation = useMemo(() => ({ close: () => navigation.pop('overlay') }), [navigation]);
  const pane = useRef<HTMLDivElement>(null);
  const title = useRef<HTMLHeadingElement>(null);
  const [sections, setSections] = useState<readonly PaneSection[]>([]);
  const list = useCallback((section: PaneSection) => {
    setSections((all) => [...all, section].toSorted(byPlace));
    return () => setSections((all) => all.filter((other) => other !== section));
  }, []);
  return (
    <WindowFrame
      title={say(text.settings)}
      initialFocus={title}
      closeLabel={say(text.close)}
      onClose={presentation.close}
      places={panes.map((entry) => (
        <Fragment key={entry.pane}>
          <WindowPlace
            icon={entry.icon}
            label={say(entry.title)}
            isShown={entry === shown}
            onOpen={() => void navigation.open(entry.entrypoint.link({}))}
          >
            {entry.pane === 'updates' && <UpdateDot />}
          </WindowPlace>
          {entry === shown && <PaneSections pane={pane} sections={sections} />}
        </Fragment>
      ))}
    >
      <div ref={pane} key={shown.pane} className="tamb-settings__pane">
        <div>
          <h1 ref={title} tabIndex={-1}>
            {say(shown.title)}
          </h1>
          <SettingsPresentationProvider presentation={presentation}>
            <PaneSectionsContext value={list}>
              <SettingsSurface>{children}</SettingsSurface>
            </PaneSectionsContext>
          </SettingsPresentationProvider>
        </div>
      </div>
    </WindowFrame>
  );
}

const byPlace = ({ element }: PaneSection, other: PaneSection) =>
  element.compareDocumentPosition(other.element) & Node.DOCUMENT_POSITION_FOLLOWING ? -1 : 1;
