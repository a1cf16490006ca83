import { useEffect, useState } from 'react';
import type { TextingLineStatus } from '../../client/channels/textingLine.ts';
import { useFeatureGateState } from '../../client/experiments/featureGates.ts';
import { shownValueOf } from '../../client/reads/readView.tsx';
import { useStoreRead } from '../../client/reads/useStoreRead.ts';
import { useClient } from '../../client/useClient.tsx';
import { lazyModule } from '../../platform/lazyModule.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { SettingLine } from '../../settings-rows/SettingLine.tsx';
import { SettingsSection } from '../../settings-rows/SettingsSection.tsx';
import './channels.css';
import { LinkRowByState } from './linkRows.tsx';
import { text } from './messages.ts';
import { EmailChannelRow, MessagesAwaitingLinkRow, MessagesNumberRow, UpcomingChannelRow } from './rows.tsx';

const TextingLineLinkDialog = lazyModule(() => import('../link/TextingLineLinkDialog.tsx')).component(
  (module) => module.TextingLineLinkDialog,
);

const definition = { name: 'texting-line', copy: text.readFailed };

interface ChannelsProps {
  /** Offers to tell the user about new channels. Off, since nothing records that wish yet. */
  notifyMeEnabled?: boolean;
}

/** Tells how the user reaches their Bots outside of the app, and links the user's phone. */
export function BotChannelsPane({ notifyMeEnabled = false }: ChannelsProps) {
  const { textingLine } = useClient();
  const isOffered = useFeatureGateState('orvo_bot_messaging') === 'on';
  const [isLinking, setLinking] = useState(false);
  useEffect(() => {
    if (isOffered) textingLine.load();
  }, [textingLine, isOffered]);
  const status = useStoreRead(definition, textingLine.status, () => void textingLine.refresh());
  if (!isOffered) return null;
  const known = shownValueOf(status);
  return (
    <>
      <SettingsSection anchorId="contacts">
        {status.row({
          value: (shown) => <ChannelStatusView status={shown} notifyMeEnabled={notifyMeEnabled} />,
        })}
      </SettingsSection>
      {known?.kind === 'available' && <LinkRowByState status={known} onLink={() => setLinking(true)} />}
      {isLinking && <TextingLineLinkDialog onClose={() => setLinking(false)} />}
    </>
  );
}

export const lineNumberOf = (status: Extract<TextingLineStatus, { kind: 'available' }>) =>
  status.lineNumber ?? status.pendingCode?.lineNumber ?? null;

function ChannelStatusView({
  status,
  notifyMeEnabled,
}: Required<ChannelsProps> & { status: TextingLineStatus }) {
  const say = useTranslate();
  if (status.kind === 'off_by_team_admin') return <SettingLine description={say(text.offByAdmin)} />;
  const lineNumber = lineNumberOf(status);
  return (
    <>
      {lineNumber ? <MessagesNumberRow lineNumber={lineNumber} /> : <MessagesAwaitingLinkRow />}
      <EmailChannelRow />
      <UpcomingChannelRow brand="whatsapp" title={say(text.whatsApp)} {...{ notifyMeEnabled }} />
      <UpcomingChannelRow brand="telegram" title={say(text.telegram)} {...{ notifyMeEnabled }} />
    </>
  );
}
