import { type ReactNode, useId, useRef } from 'react';
import type { SettingsAnchorId } from '../../foundation/deeplink/settingsAnchors.ts';
import { useSettingText } from './anchors.ts';
import { usePaneSection } from './paneSections.ts';
import { useSettingsAnchor } from './SettingsFocusFrame.tsx';
import './settingsRows.css';

export interface SettingsSectionProps {
  anchorId: SettingsAnchorId;
  /** In place of the one that is registered. */
  title?: string;
  /** Stands at the other end of the title's line. */
  accessory?: ReactNode;
  children: ReactNode;
}

/** Settings that belong together, on one card, under the title that is registered for the anchor. */
export function SettingsSection({ anchorId, title, accessory, children }: SettingsSectionProps) {
  const registered = useSettingText(anchorId).title;
  const titleId = useId();
  const anchor = useSettingsAnchor(anchorId);
  const section = useRef<HTMLElement>(null);
  usePaneSection(title ?? registered, section);
  return (
    <section ref={section} className="tamb-settings-section" aria-labelledby={titleId} tabIndex={-1}>
      <header>
        <h2 id={titleId}>{title ?? registered}</h2>
        {accessory}
      </header>
      <div {...anchor} className="tamb-settings-section__card">
        {children}
      </div>
    </section>
  );
}
