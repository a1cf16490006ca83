import type { ReactNode } from 'react';
import type { SettingsAnchorId } from '../../foundation/deeplink/settingsAnchors.ts';
import { useSettingText } from './anchors.ts';
import { useSettingsAnchor } from './SettingsFocusFrame.tsx';
import { SettingsRow } from './SettingsRow.tsx';

export interface SettingCardProps {
  anchorId: SettingsAnchorId;
  /** This and the next stand in place of what is registered for the anchor. */
  label?: ReactNode;
  description?: ReactNode;
  /** Why the last change wasn't saved. It takes the place of the description. */
  failure?: ReactNode;
  /** The control. */
  children: ReactNode;
}

export function SettingCard({ anchorId, label, description, failure, children }: SettingCardProps) {
  const anchor = useSettingsAnchor(anchorId);
  const registered = useSettingText(anchorId).description;
  const detail = description ?? registered;
  return (
    <div {...anchor} className="tamb-setting-card">
      <div className="tamb-setting-card__words">
        <SettingsRow heading={{ anchorId, title: label }} />
        {failure ? <p role="alert">{failure}</p> : detail && <p>{detail}</p>}
      </div>
      <div className="tamb-setting-card__control">{children}</div>
    </div>
  );
}
