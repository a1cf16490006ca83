import { type ReactNode, useId } from 'react';
import type { SettingsAnchorId } from '../../foundation/deeplink/settingsAnchors.ts';
import { useSettingText } from './anchors.ts';
import { useSettingsAnchor } from './SettingsFocusFrame.tsx';
import './settingsRows.css';

/** Settings that belong together, on one card, under the title that is registered for the anchor. */
export function SettingsSection({ anchorId, children }: { anchorId: SettingsAnchorId; children: ReactNode }) {
  const titleId = useId();
  const anchor = useSettingsAnchor(anchorId);
  return (
    <section className="tamb-settings-section" aria-labelledby={titleId}>
      <h2 id={titleId}>{useSettingText(anchorId).title}</h2>
      <div {...anchor} className="tamb-settings-section__card">
        {children}
      </div>
    </section>
  );
}
