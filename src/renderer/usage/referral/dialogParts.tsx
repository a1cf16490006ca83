import { useLinkOpener } from '../../client/links/linkOpener.ts';
import {
  KitDialogDescription,
  KitDialogHeader,
  KitDialogTitle,
} from '../../platform/app-kit/dialog/KitDialog.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { reportOutcome } from '../../platform/errorReports.ts';
import { type BotColor, themeInk } from '../../platform/mascot/design/colors.ts';
import { BotMascot } from '../../platform/mascot/BotMascot.tsx';
import type { BodyKey } from '../../platform/mascot/model.ts';
import { Message } from '../../platform/messages/Message.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { text } from './messages.ts';

export function BonfireDialogHeader({ loadTermsUrl }: { loadTermsUrl: () => Promise<string> }) {
  const say = useTranslate();
  const openLink = useLinkOpener();
  const terms = (
    <button
      type="button"
      className="tamb-bonfire__link"
      onClick={() => reportOutcome('bonfire', loadTermsUrl().then(openLink))}
    />
  );
  return (
    <KitDialogHeader>
      <KitDialogTitle>{say(text.title)}</KitDialogTitle>
      <KitDialogDescription size="md" color="secondary">
        <Message id={text.detail} components={{ 0: terms }} />
      </KitDialogDescription>
    </KitDialogHeader>
  );
}

const faces: readonly { body: BodyKey; color: BotColor; size: number; state?: string }[] = [
  { body: 'dome', color: 'green', size: 36, state: 'happy' },
  { body: 'pebble', color: 'orange', size: 44 },
  { body: 'clover', color: 'purple', size: 56, state: 'happy' },
  { body: 'cloud', color: 'blue', size: 44 },
  { body: 'pumpkin', color: 'yellow', size: 36 },
];

export const BonfireFacesStrip = () => (
  <div className="tamb-bonfire__faces" data-bonfire-faces aria-hidden>
    {faces.map(({ color, ...face }) => (
      <BotMascot key={face.body} {...face} isStatic appearance={{ ink: themeInk(color), cutout: false }} />
    ))}
  </div>
);

export interface BonfireNoticeProps {
  tone: 'warning' | 'danger';
  /** Whom it concerns, where the field no longer says so. */
  email?: string | undefined;
  title: string;
  description: string;
}

export const BonfireNotice = ({ tone, email, title, description }: BonfireNoticeProps) => (
  <div role="alert" className="tamb-bonfire__notice" data-tone={tone}>
    <Icon
      name={tone === 'warning' ? 'exclamation-triangle' : 'exclamation-circle'}
      variant="filled"
      size="md"
    />
    <div>
      <KitText as="p" level="body2" weight="medium">
        {title}
      </KitText>
      {email && (
        <KitText as="p" level="body2">
          <bdi>{email}</bdi>
        </KitText>
      )}
      <KitText as="p" level="body2" color="secondary">
        {description}
      </KitText>
    </div>
  </div>
);
