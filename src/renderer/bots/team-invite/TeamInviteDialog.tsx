import { type SubmitEvent, useId, useState } from 'react';
import { MOST_TEAM_INVITES } from '../../../contracts/host/teams.ts';
import { isEmailAddress } from '../../../foundation/validate/emailAddress.ts';
import { useTypedForm } from '../../client/answers/useTypedForm.ts';
import { useTeamInviteDialog } from '../../client/team/useTeamInvite.ts';
import { useTeamName } from '../../client/team/useTeams.ts';
import {
  KitDialogAction,
  KitDialogActions,
  KitDialogActionsSpacer,
} from '../../platform/app-kit/dialog/actions.tsx';
import { KitDialog, KitDialogBody } from '../../platform/app-kit/dialog/KitDialog.tsx';
import { QuestionHeader } from '../../platform/app-kit/dialog/QuestionHeader.tsx';
import { KitInput } from '../../platform/app-kit/fields/KitInput.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useCopyStatus } from '../../platform/clipboard/useCopyStatus.ts';
import { captureError } from '../../platform/errorReports.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { IconAvatar } from '../sharing/picker/shareAvatars.tsx';
import { ShareRow } from '../sharing/ShareRow.tsx';
import './teamInvite.css';
import { text } from './messages.ts';

const failureTexts = {
  unsure: text.inviteUnsure,
  failed: text.inviteFailed,
  invalid: text.notAnAddress,
};

type Outcome = 'sent' | keyof typeof failureTexts;

/** Left in the field, the address would be mailed again by the next press. */
const isPast = (outcome: Outcome) => outcome === 'sent' || outcome === 'unsure';

const addressesIn = (typed: string) => [
  ...new Set(
    typed
      .toLowerCase()
      .split(/[\s,;،؛，；、]+/u)
      .filter(Boolean),
  ),
];

const copyLabels = { idle: text.copyInviteLink, copied: text.linkCopied, error: text.linkNotCopied };

/** Brings people into the user's team. Addresses that surely got no invite stay in the field. */
export function TeamInviteDialog() {
  const say = useTranslate();
  const formId = useId();
  const { status: copyStatus, copy } = useCopyStatus();
  const { state, inviteLink, close, sendInvites, fetchInviteLink } = useTeamInviteDialog(
    (link) => void copy(link),
  );
  const team = useTeamName(state?.teamId ?? null);
  const [typed, setTyped] = useTypedForm(`team-invite:${state?.teamId ?? ''}`, '');
  const [outcomes, setOutcomes] = useState<ReadonlyMap<string, Outcome>>(new Map());
  const [isSending, setSending] = useState(false);
  const addresses = addressesIn(typed);
  const areTooMany = addresses.length > MOST_TEAM_INVITES;

  const submit = async (event: SubmitEvent) => {
    event.preventDefault();
    if (isSending || areTooMany) return;
    setSending(true);
    const valid = addresses.filter(isEmailAddress);
    let sent: string[] = [];
    let unsure: string[] = [];
    try {
      if (valid.length > 0) ({ sent, unsure } = await sendInvites(valid));
    } catch (error) {
      captureError(error, { area: 'team-invite', level: 'warning' });
    }
    const ended = addresses.map((email): [string, Outcome] => {
      if (!valid.includes(email)) return [email, 'invalid'];
      return [email, sent.includes(email) ? 'sent' : unsure.includes(email) ? 'unsure' : 'failed'];
    });
    const left = ended.filter(([, outcome]) => !isPast(outcome));
    const past = [...ended, ...[...outcomes].filter(([email]) => !addresses.includes(email))];
    setOutcomes(new Map([...left, ...past.filter(([, outcome]) => isPast(outcome))]));
    setTyped(left.map(([email]) => email).join(', '));
    setSending(false);
  };

  return (
    <KitDialog open size="md" variant="form" isDismissable={!isSending} onClose={close}>
      <QuestionHeader
        title={team ? say(text.teamNamedTitle, { team }) : say(text.teamTitle)}
        description={say(text.teamDetail)}
      />
      <KitDialogBody>
        <form id={formId} className="tamb-team-invite" noValidate onSubmit={(event) => void submit(event)}>
          <KitInput
            aria-label={say(text.addresses)}
            aria-describedby={`${formId}-hint`}
            aria-invalid={areTooMany}
            placeholder={say(text.addresses)}
            spellCheck={false}
            readOnly={isSending}
            value={typed}
            onChange={(event) => setTyped(event.target.value)}
          />
          <KitText as="p" id={`${formId}-hint`} level="label" color={areTooMany ? 'red' : 'tertiary'}>
            {areTooMany ? say(text.tooMany, { count: MOST_TEAM_INVITES }) : say(text.addressesHint)}
          </KitText>
          <ul className="tamb-share-list" aria-live="polite">
            {[...outcomes].map(([email, outcome]) => (
              <ShareRow
                key={email}
                avatar={<IconAvatar icon={outcome === 'sent' ? 'check' : 'mail'} />}
                name={email}
                subtitle={say(text.inviteSent)}
                failure={outcome === 'sent' ? undefined : say(failureTexts[outcome])}
              />
            ))}
          </ul>
          {inviteLink.row({
            loading: null,
            value: (link) => <KitInput aria-label={say(text.inviteLink)} dir="ltr" readOnly value={link} />,
          })}
        </form>
      </KitDialogBody>
      <KitDialogActions layout="responsive-stack">
        <KitDialogAction leadingIcon={copyStatus === 'copied' ? 'check' : 'link'} onClick={fetchInviteLink}>
          {say(copyLabels[copyStatus])}
        </KitDialogAction>
        <KitDialogActionsSpacer />
        <KitDialogAction variant="ghost" disabled={isSending} onClick={close}>
          {say(text.close)}
        </KitDialogAction>
        <KitDialogAction
          variant="primary"
          type="submit"
          form={formId}
          isPending={isSending}
          disabled={addresses.length === 0 || areTooMany}
        >
          {say(text.sendInvites)}
        </KitDialogAction>
      </KitDialogActions>
    </KitDialog>
  );
}
