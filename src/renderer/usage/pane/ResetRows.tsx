import { type ReactNode, use, useEffect, useRef } from 'react';
import { useLogGateExposure } from '../../client/experiments/featureGates.ts';
import { ReferralOpenerContext } from '../../client/usage/openers.ts';
import type { ResetsControl } from '../../client/usage/useBankedResets.ts';
import { dateText } from '../../platform/messages/dateTexts.ts';
import { useTexts, useTranslate } from '../../platform/messages/useTranslate.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { SettingLine } from '../../settings-rows/SettingLine.tsx';
import { text } from './messages.ts';
import { UsageRow } from './UsageRow.tsx';

interface ResetsProps {
  resets: ResetsControl;
  isCompact?: boolean;
}

const noteOf = ({ notice, waitText }: ResetsControl) => {
  if (notice) return { isError: notice.tone === 'error', text: notice.text };
  return waitText === null ? null : { isError: false, text: waitText };
};

/** The question still has the focus while it fades out, and would give it back to a button that can't take it. */
const isFocusLost = () =>
  document.activeElement === document.body || document.activeElement?.closest('[data-closed]') != null;

/** Using a reset takes its button away, or the next one has to wait. The focus stays among the rows. */
function RowsWithFocus({ isPending, children }: { isPending: boolean; children: ReactNode }) {
  const rows = useRef<HTMLDivElement>(null);
  const wasPending = useRef(false);
  useEffect(() => {
    if (wasPending.current && !isPending && isFocusLost()) rows.current?.focus({ preventScroll: true });
    wasPending.current = isPending;
  }, [isPending]);
  return (
    <div ref={rows} className="tamb-usage-rows" tabIndex={-1}>
      {children}
    </div>
  );
}

/** Each reset that the user has saved up, to be used when they like. */
export const ResetRows = ({ resets }: { resets: ResetsControl }) => (
  <RowsWithFocus isPending={resets.isPending}>
    <SavedResets resets={resets} />
  </RowsWithFocus>
);

function SavedResets({ resets, isCompact = false }: ResetsProps) {
  const { say, locale } = useTexts();
  const { availableCount, expiriesMs, canRedeem, isPending, notice, confirmAndRedeem } = resets;
  if (availableCount === 0) return notice && <SettingLine label={notice.text} />;
  return Array.from({ length: availableCount }, (_, index) => {
    const expiryMs = expiriesMs[index];
    return (
      <UsageRow
        key={index}
        label={say(isCompact ? text.usageLimitReset : text.usageReset)}
        description={
          expiryMs !== undefined && say(text.expires, { date: dateText(expiryMs, 'longDay', locale) })
        }
        note={index === 0 && !isCompact ? noteOf(resets) : null}
      >
        <Button
          size={isCompact ? 'sm' : 'md'}
          className="tamb-usage-use-reset"
          disabled={!canRedeem || isPending}
          onClick={confirmAndRedeem}
        >
          {say(isCompact ? text.useResetTitle : text.useReset)}
        </Button>
      </UsageRow>
    );
  });
}

function useReferral() {
  const open = use(ReferralOpenerContext);
  const logExposure = useLogGateExposure();
  const isOffered = open !== null;
  useEffect(() => {
    if (isOffered) logExposure('tamb_bonfire');
  }, [isOffered, logExposure]);
  return open;
}

export function ReferralRow() {
  const say = useTranslate();
  const open = useReferral();
  return (
    <SettingLine label={say(text.referToGetReset)}>
      {open && <Button onClick={open}>{say(text.referFriend)}</Button>}
    </SettingLine>
  );
}

/** The older layout also says that there are no resets. */
function CompactReferralRow() {
  const say = useTranslate();
  const open = useReferral();
  return (
    <SettingLine label={say(text.noResets)} description={open && say(text.referForReset)}>
      {open && (
        <Button size="sm" leadingIcon="gift" onClick={open}>
          {say(text.referFriendTitle)}
        </Button>
      )}
    </SettingLine>
  );
}

export function CompactResets({ resets }: { resets: ResetsControl }) {
  const note = noteOf(resets);
  if (!resets.isOffered) return resets.isReferralOffered && <CompactReferralRow />;
  return (
    <RowsWithFocus isPending={resets.isPending}>
      {resets.availableCount > 0 ? <SavedResets resets={resets} isCompact /> : <CompactReferralRow />}
      {note && (
        <p
          className="tamb-usage-footer"
          data-error={note.isError || undefined}
          role={note.isError ? 'alert' : 'status'}
        >
          {note.text}
        </p>
      )}
    </RowsWithFocus>
  );
}
