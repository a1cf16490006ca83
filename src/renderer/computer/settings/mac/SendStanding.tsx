import { useEffect } from 'react';
import { isTambLocalToolPermissionAdminEnforced } from '../../../../foundation/model/settings/localToolPermission.ts';
import {
  useMessagesAccessLoaders,
  useMessagesAllowedRecipients,
  useMessagesSendStanding,
} from '../../../client/integrations/useMessagesAccess.ts';
import { KitSwitch } from '../../../platform/app-kit/fields/KitSwitch.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { SettingCard } from '../../../settings-rows/SettingCard.tsx';
import { text as shared } from '../messages.ts';
import { useTeamCeiling } from '../useTeamCeiling.ts';
import { AllowedListCard } from './AllowedListCard.tsx';
import { text } from './messages.ts';

/** Whether texts go out without an approval card: to everybody, or else to whom. */
export function SendStandingRow() {
  const standing = useMessagesSendStanding();
  const { loadSendStanding } = useMessagesAccessLoaders();
  useEffect(() => void loadSendStanding(), [loadSendStanding]);
  const block = (granted: boolean | null) => (
    <>
      <SendWithoutAskingCard granted={granted} standing={standing} />
      {granted === false && <AllowedRecipientsCard />}
    </>
  );
  return standing.sendStanding.row({ value: block, loading: block(null) });
}

function SendWithoutAskingCard(props: {
  granted: boolean | null;
  standing: ReturnType<typeof useMessagesSendStanding>;
}) {
  const { granted, standing } = props;
  const say = useTranslate();
  const team = useTeamCeiling();
  // A switch that is on may still be turned off.
  const isHeldByAdmin = granted === false && isTambLocalToolPermissionAdminEnforced('always', team.ceiling);
  return (
    <SettingCard
      anchorId="messages-send-without-asking"
      label={say(text.sendWithoutAsking)}
      description={
        <>
          {say(granted === null ? shared.loading : text.sendWithoutAskingDetail)}
          {team.note && <br />}
          {team.note}
        </>
      }
      failure={standing.setFailure !== null && say(shared.notSaved)}
    >
      <KitSwitch
        label={say(text.sendWithoutAsking)}
        isChecked={granted === true}
        isDisabled={granted === null || !team.isKnown}
        heldReason={isHeldByAdmin ? say(text.heldByAdmin) : undefined}
        onToggle={standing.setSendStanding}
      />
    </SettingCard>
  );
}

function AllowedRecipientsCard() {
  const say = useTranslate();
  const { recipients, revoke, isRevokePending, revokeFailure } = useMessagesAllowedRecipients();
  const { loadAllowedRecipients } = useMessagesAccessLoaders();
  useEffect(() => void loadAllowedRecipients(), [loadAllowedRecipients]);
  return recipients.row({
    loading: null,
    value: (all) => (
      <AllowedListCard
        anchorId="messages-allowed-recipients"
        label={say(text.recipients)}
        description={say(text.recipientsDetail)}
        count={say(text.people, { 0: all.length })}
        entries={all.map(({ recipient, recipientName }) => ({
          key: recipient,
          name: recipientName ?? recipient,
          detail: recipientName && recipient,
        }))}
        removal={{ isPending: isRevokePending, hasFailed: revokeFailure !== null, run: revoke }}
      />
    ),
  });
}
