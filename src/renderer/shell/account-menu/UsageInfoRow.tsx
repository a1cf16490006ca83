import { useEffect } from 'react';
import { wholePercentUsed } from '../../../foundation/model/accounts/usedPercent.ts';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { useClient } from '../../client/useClient.tsx';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { dateText } from '../../platform/messages/dateTexts.ts';
import { text } from './messages.ts';
import { AccountMenuInfoRow } from './AccountMenuInfoRow.tsx';

/** How much of the week's usage is spent. Shows nothing for an account without a measure of its own. */
export function UsageInfoRow() {
  const { say, locale } = useTexts();
  const { weeklyUsage } = useClient();
  useEffect(() => weeklyUsage.load(), [weeklyUsage]);
  const usage = shownValue(useStore(weeklyUsage.snapshots));
  if (!usage?.hasNonZeroIncludedLimit) return null;
  const { percentUsed, nextResetMs } = usage;
  return (
    <AccountMenuInfoRow
      label={say(text.weeklyUsage)}
      value={(wholePercentUsed(percentUsed) / 100).toLocaleString(locale, { style: 'percent' })}
      {...(nextResetMs !== null && {
        subtext: say(text.usageResets, { date: dateText(nextResetMs, 'longWeekdayAndDay', locale) }),
      })}
    />
  );
}
