import type { ReactNode } from 'react';
import { useAction } from '../../client/actions/useAction.ts';
import { avatarSourcesOf } from '../../client/directory/avatarSources.ts';
import { useClient } from '../../client/useClient.tsx';
import { useEmailInbox } from '../../connectors/native/useEmailInbox.ts';
import { avatarColorOf, avatarShapeOf } from '../../../foundation/model/bots/botLooks.ts';
import { phoneText } from '../../platform/app-kit/fields/phoneCountry.ts';
import { ToolIcon } from '../../platform/brand-icons/ToolIcon.tsx';
import { useCopiedFlag } from '../../platform/clipboard/useCopyStatus.ts';
import { contactPhotoPng } from '../../platform/mascot/contactPhoto.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { IconButton } from '../../platform/ui-kit/buttons/IconButton.tsx';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import type { IconName } from '../../platform/ui-kit/icon/namedIcons.ts';
import { useTextedBot } from '../link/useTextedBot.ts';
import { text } from './messages.ts';

type ChannelMark =
  | { kind: 'glyph'; name: IconName; tone: 'green' | 'blue' }
  | { kind: 'brand'; name: 'whatsapp' | 'telegram' };

const MARK_PX = 28;

interface ChannelRowProps {
  mark: ChannelMark;
  title: string;
  subtitle: ReactNode;
  /** Shown under the subtitle. */
  failure?: string | false;
  trailing?: ReactNode;
}

function ChannelRow({ mark, title, subtitle, failure, trailing }: ChannelRowProps) {
  return (
    <div className="tamb-setting-card tamb-channel-row">
      {mark.kind === 'brand' ? (
        <ToolIcon iconId={mark.name} name={title} size={MARK_PX} />
      ) : (
        <span className="tamb-channel-row__glyph" data-tone={mark.tone} aria-hidden>
          <Icon name={mark.name} variant="filled" size="sm" />
        </span>
      )}
      <div className="tamb-setting-card__words">
        <div className="tamb-channel-row__title">{title}</div>
        <p>{subtitle}</p>
        {failure && <p role="alert">{failure}</p>}
      </div>
      {trailing && <div className="tamb-setting-card__control">{trailing}</div>}
    </div>
  );
}

function CopyValueButton({ label, value }: { label: string; value: string }) {
  const [isCopied, copy] = useCopiedFlag();
  return (
    <IconButton
      variant="ghost"
      size="sm"
      rounded
      icon={isCopied ? 'check' : 'copy'}
      aria-label={label}
      onClick={() => void copy(value)}
    />
  );
}

const messagesMark = { kind: 'glyph', name: 'chat-bubble', tone: 'green' } as const;

export function MessagesAwaitingLinkRow() {
  const say = useTranslate();
  return <ChannelRow mark={messagesMark} title={say(text.messages)} subtitle={say(text.awaitingLink)} />;
}

export function MessagesNumberRow({ lineNumber }: { lineNumber: string }) {
  const say = useTranslate();
  const { desktop } = useClient();
  const { bot } = useTextedBot();
  const addToContacts = useAction(async () => {
    const photos =
      bot &&
      (await avatarSourcesOf(bot, () =>
        contactPhotoPng({ shape: avatarShapeOf(bot), color: avatarColorOf(bot) }),
      ));
    await desktop.openOrvoBotMessagingContactCard({ lineNumber, ...(photos && { photos }) });
  });
  return (
    <ChannelRow
      mark={messagesMark}
      title={say(text.messages)}
      subtitle={<bdi>{phoneText(lineNumber)}</bdi>}
      failure={addToContacts.failure !== null && say(text.contactFailed)}
      trailing={
        <>
          <CopyValueButton label={say(text.copyNumber)} value={lineNumber} />
          <Button isPending={addToContacts.isPending} onClick={() => addToContacts.dispatch()}>
            {say(text.addToContacts)}
          </Button>
        </>
      }
    />
  );
}

/** Shows nothing while the user's Bots have no address. */
export function EmailChannelRow() {
  const say = useTranslate();
  const email = useEmailInbox().current?.email;
  if (!email) return null;
  return (
    <ChannelRow
      mark={{ kind: 'glyph', name: 'envelope', tone: 'blue' }}
      title={say(text.email)}
      subtitle={<bdi>{email}</bdi>}
      trailing={<CopyValueButton label={say(text.copyEmail)} value={email} />}
    />
  );
}

interface UpcomingChannelRowProps {
  brand: 'whatsapp' | 'telegram';
  title: string;
  notifyMeEnabled: boolean;
}

export function UpcomingChannelRow({ brand, title, notifyMeEnabled }: UpcomingChannelRowProps) {
  const say = useTranslate();
  return (
    <ChannelRow
      mark={{ kind: 'brand', name: brand }}
      title={title}
      subtitle={say(text.upcoming)}
      trailing={notifyMeEnabled && <Button rounded>{say(text.notifyMe)}</Button>}
    />
  );
}
