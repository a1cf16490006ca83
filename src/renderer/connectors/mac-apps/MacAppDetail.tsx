import type { ReactNode } from 'react';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { DetailHero } from '../plugin-detail/frame.tsx';
import { DeviceToolAppDetail } from './detail/DeviceToolAppDetail.tsx';
import { MailDetail } from './detail/MailDetail.tsx';
import { MessagesDetail } from './detail/MessagesDetail.tsx';
import { ObsidianDetail } from './detail/ObsidianDetail.tsx';
import { MAC_APP_ICONS, type MacAppKey, macAppTexts } from './macApps.ts';

/** The page of an app of this Mac. */
export function MacAppDetail({ app }: { app: MacAppKey }) {
  const say = useTranslate();
  const { name, subtitle } = macAppTexts(app);
  return (
    <article className="tamb-plugins-detail">
      <DetailHero
        icon={
          <span className="tamb-plugins-detail__tile">
            <Icon name={MAC_APP_ICONS[app]} size="lg" />
          </span>
        }
        title={say(name)}
        description={say(subtitle)}
      />
      {sectionsOf(app)}
    </article>
  );
}

function sectionsOf(app: MacAppKey): ReactNode {
  switch (app) {
    case 'messages':
      return <MessagesDetail />;
    case 'mail':
      return <MailDetail />;
    case 'obsidian':
      return <ObsidianDetail />;
    default:
      return <DeviceToolAppDetail app={app} />;
  }
}
