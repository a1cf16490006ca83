import { phraseGap } from '../../../foundation/messages/joinPhrasePieces.ts';
import { type SubmitEvent, useEffect, useId, useRef } from 'react';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { useTypedForm } from '../../client/answers/useTypedForm.ts';
import { useClient } from '../../client/useClient.tsx';
import {
  KitDialogAction,
  KitDialogActions,
  KitDialogActionsSpacer,
} from '../../platform/app-kit/dialog/actions.tsx';
import { KitDialog, KitDialogBody, KitDialogClose } from '../../platform/app-kit/dialog/KitDialog.tsx';
import { KitField } from '../../platform/app-kit/fields/KitField.tsx';
import { KitInput } from '../../platform/app-kit/fields/KitInput.tsx';
import { CopyStateLabel } from '../../platform/app-kit/text/CopyStateLabel.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { useNowMs } from '../../platform/timing/useNowMs.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { BonfireDialogHeader, BonfireFacesStrip, BonfireNotice } from './dialogParts.tsx';
import { text } from './messages.ts';
import './referral.css';
import { bonfireRefusalNotice, type RefusalNotice } from './refusalNotice.ts';
import { useBonfireShareLink } from './useBonfireShareLink.ts';
import { type OpenInvites, type SendState, useInviteSend } from './useInviteSend.ts';

export interface ReferralDialogProps {
  openInvites: OpenInvites;
  loadTermsUrl: () => Promise<string>;
  onClose: () => void;
  onOpenUsageSettings: () => void;
}

/** Invites a friend by mail, or by a link of the user's own. */
export function ReferralDialog({
  openInvites,
  loadTermsUrl,
  onClose,
  onOpenUsageSettings,
}: ReferralDialogProps) {
  const texts = useTexts();
  const { say } = texts;
  const formId = useId();
  const address = useRef<HTMLInputElement>(null);
  const nowMs = useNowMs();
  const status = useStore(useClient().bonfire.snapshots);
  const referral = shownValue(status) ?? null;
  const sharing = useBonfireShareLink(referral?.link ?? null);
  const { state, send, forget } = useInviteSend(openInvites);
  const [email, setEmail] = useTypedForm('referral-address', '');
  useReportedVisit();

  const refusal = refusalOf(state);
  const isIneligible = referral?.eligible === false;
  const notice: RefusalNotice | null = isIneligible
    ? bonfireRefusalNotice(texts, { kind: 'not-eligible' }, nowMs)
    : refusal && bonfireRefusalNotice(texts, refusal.outcome, refusal.atMs);
  const retryAtMs = refusal?.outcome.kind === 'rate-limited' ? (refusal.outcome.retryAfterMs ?? 0) : 0;
  const hasWaited = refusal !== null && retryAtMs > refusal.atMs && nowMs >= retryAtMs;
  const isBlocked = notice?.blocksSend === true && !hasWaited;
  // The next friend's address may stand in the field by the time that one is refused.
  const earlier = state.kind === 'answered' && email.trim() !== state.email ? state.email : undefined;
  const isAtField = notice?.isAboutAddress === true && !earlier;

  const submit = async (event: SubmitEvent) => {
    event.preventDefault();
    const friend = email.trim();
    if (isBlocked || !friend) return;
    // The next friend's address may be typed while this one's invite goes out.
    address.current?.focus();
    setEmail('');
    if (!(await send(friend))) setEmail((typed) => typed || friend);
  };
  return (
    <KitDialog
      open
      size="sm"
      variant="form"
      initialFocus={address}
      isDismissable={state.kind !== 'sending'}
      onClose={onClose}
    >
      <BonfireFacesStrip />
      <BonfireDialogHeader loadTermsUrl={loadTermsUrl} />
      <KitDialogClose disabled={state.kind === 'sending'} />
      <KitDialogBody>
        <form id={formId} className="tamb-bonfire" noValidate onSubmit={(event) => void submit(event)}>
          <KitField label={say(text.address)} error={isAtField ? notice.title : undefined}>
            {(control) => (
              <KitInput
                {...control}
                ref={address}
                type="email"
                dir="ltr"
                autoComplete="off"
                spellCheck={false}
                value={email}
                onChange={(event) => {
                  setEmail(event.target.value);
                  if (isAtField) forget();
                }}
              />
            )}
          </KitField>
          {notice && !isAtField && !hasWaited && (
            <BonfireNotice
              tone={notice.kind === 'rate-limited' ? 'warning' : 'danger'}
              email={earlier}
              {...wordsOf(notice)}
            />
          )}
          <Answer state={state} earlier={earlier} />
          {!isIneligible && (
            <div className="tamb-bonfire__share">
              <KitText>{say(text.ownLink)}</KitText>
              <Button size="sm" isPending={sharing.pending === 'copy'} onClick={() => sharing.run('copy')}>
                <CopyStateLabel isCopied={sharing.isCopied} />
              </Button>
              <Button size="sm" isPending={sharing.pending === 'post'} onClick={() => sharing.run('post')}>
                {say(text.post)}
              </Button>
            </div>
          )}
        </form>
      </KitDialogBody>
      <KitDialogActions>
        {referral && <Rewards {...referral} onOpenUsageSettings={onOpenUsageSettings} />}
        <KitDialogActionsSpacer />
        <KitDialogAction
          variant="primary"
          type="submit"
          form={formId}
          isPending={state.kind === 'sending'}
          disabled={isBlocked || email.trim() === ''}
        >
          {say(text.send)}
        </KitDialogAction>
      </KitDialogActions>
    </KitDialog>
  );
}

const wordsOf = ({ title, description }: RefusalNotice) => ({ title, description });

function refusalOf(state: SendState) {
  if (state.kind !== 'answered') return null;
  const { outcome, atMs } = state;
  return outcome.kind === 'sent' || outcome.kind === 'unconfirmed' ? null : { outcome, atMs };
}

/** What became of an invite that wasn't refused. */
function Answer({ state, earlier }: { state: SendState; earlier: string | undefined }) {
  const { say } = useTexts();
  if (state.kind !== 'answered') return null;
  if (state.outcome.kind === 'unconfirmed')
    return (
      <BonfireNotice
        tone="warning"
        email={earlier}
        title={say(text.unconfirmedTitle)}
        description={say(text.unconfirmedDetail)}
      />
    );
  return (
    state.outcome.kind === 'sent' && (
      <KitText as="p" color="secondary" role="status">
        {say(text.sent, { email: state.email })}
      </KitText>
    )
  );
}

interface RewardsProps {
  availableResetCount: number;
  pendingRewardCount: number;
  onOpenUsageSettings: () => void;
}

function Rewards({ availableResetCount, pendingRewardCount, onOpenUsageSettings }: RewardsProps) {
  const { say, locale } = useTexts();
  if (availableResetCount + pendingRewardCount === 0) return null;
  return (
    <KitText as="p" level="label" color="tertiary" className="tamb-bonfire__rewards">
      {availableResetCount > 0
        ? say(text.resets, { count: availableResetCount })
        : say(text.pendingRewards, { count: pendingRewardCount })}
      {phraseGap(locale)}
      <button type="button" className="tamb-bonfire__link" onClick={onOpenUsageSettings}>
        {say(text.seeUsage)}
      </button>
    </KitText>
  );
}

/** Reports once, as soon as it is known, whether the user can invite at all. */
function useReportedVisit() {
  const { bonfire, reports } = useClient();
  const status = useStore(bonfire.snapshots);
  const eligible = status.status === 'ready' ? status.value.eligible : false;
  const isKnown = status.status !== 'loading';
  const reason = status.status === 'ready' ? (eligible ? 'eligible' : 'ineligible') : 'unavailable';
  useEffect(() => {
    if (isKnown) reports.reportReferral({ action: 'page_viewed', reason });
  }, [reports, isKnown, reason]);
}
