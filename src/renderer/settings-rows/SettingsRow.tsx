import type { ReactNode } from 'react';
import { buildTambSettingsDeepLinkUrl } from '../../foundation/deeplink/appLinks.ts';
import type { SettingsAnchorId } from '../../foundation/deeplink/settingsAnchors.ts';
import { CopyLinkButton } from '../platform/app-kit/buttons/copyButtons.tsx';
import { useTranslate } from '../platform/messages/useTranslate.ts';
import { anchorElementId, useSettingText } from './anchors.ts';
import { text } from './messages.ts';
import './settingsRows.css';

export interface SettingsHeading {
  anchorId: SettingsAnchorId;
  /** In place of the title that is registered for the anchor. */
  title?: ReactNode;
}

/** The heading of a setting, with a link that leads to it. */
export function SettingsRow({ heading, accessory }: { heading: SettingsHeading; accessory?: ReactNode }) {
  const { anchorId, title } = heading;
  const registered = useSettingText(anchorId).title;
  return (
    <SettingsRowHeader
      id={anchorElementId(anchorId)}
      title={title ?? registered}
      link={<SettingsAnchorLink anchorId={anchorId} title={typeof title === 'string' ? title : registered} />}
      accessory={accessory}
    />
  );
}

interface SettingsRowHeaderProps {
  id: string;
  title: ReactNode;
  link: ReactNode;
  accessory?: ReactNode;
}

const SettingsRowHeader = ({ id, title, link, accessory }: SettingsRowHeaderProps) => (
  <div id={id} className="tamb-settings-row-header">
    <h3>{title}</h3>
    {link}
    {accessory}
  </div>
);

function SettingsAnchorLink({ anchorId, title }: { anchorId: SettingsAnchorId; title: string | undefined }) {
  const say = useTranslate();
  return (
    <span className="tamb-settings-anchor-link">
      <CopyLinkButton
        url={buildTambSettingsDeepLinkUrl(anchorId)}
        label={say(text.copyLink, { title: title ?? anchorId })}
      />
    </span>
  );
}
