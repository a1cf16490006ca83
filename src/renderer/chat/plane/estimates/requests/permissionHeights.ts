import type { SendMessageEntry } from '../../../../../card-formats/transcriptEntry.ts';
import { localToolActionStanding } from '../../../../../foundation/local-tools/actions.ts';
import { splitMessagesSendTarget } from '../../../../../foundation/local-tools/sendTargets.ts';
import { isUnknownRecord } from '../../../../../foundation/validate/records.ts';
import {
  isAllowedStatus,
  isLastingAppGrant,
  isTargetPlainPath,
  localToolAskOf,
} from '../../../../client/entries/localToolAsk.ts';
import { detailsHeight, openCardHeight, requestBlocks, wholeTextHeight } from './blocks.ts';

const { settledPx, compactPx, textLinePx } = requestBlocks;
const PHONE_TITLE_PX = 22;

export function localToolPermissionHeight(entry: SendMessageEntry): number | null {
  const ask = localToolAskOf(entry);
  if (!ask) return null;
  const { action, status, target } = ask;
  if (action === 'run-phone-tool') return compactPx + detailsHeight(PHONE_TITLE_PX, textLinePx);
  const messagePx = wholeTextHeight(splitMessagesSendTarget(target).text);
  if (action === 'send-imessage' && isAllowedStatus(status))
    return compactPx + detailsHeight(textLinePx, messagePx, status === 'always' ? textLinePx : 0);
  if (isLastingAppGrant(ask)) return compactPx + detailsHeight(textLinePx);
  if (status !== 'pending') return settledPx;

  const hasSummary = action !== 'run-command' || ask.description !== undefined;
  const lines = [
    hasSummary,
    action === 'run-command',
    action === 'run-command' && ask.isConfined !== undefined,
    ask.machineId ?? ask.machineLabel,
    action === 'send-mail' || localToolActionStanding(action) === 'global',
  ].filter(Boolean).length;
  if (action === 'send-imessage')
    return openCardHeight(lines + (ask.standingGrant?.kind === 'offered' ? 2 : 1), messagePx);
  if (action === 'use-app') return openCardHeight(lines + 1);
  return openCardHeight(lines, isTargetPlainPath(ask) ? 0 : wholeTextHeight(target));
}

export function devicePermissionHeight({ message: { permission } }: SendMessageEntry): number | null {
  if (!isUnknownRecord(permission)) return null;
  return permission.status === 'granted' || permission.status === 'skipped' ? compactPx : openCardHeight(1);
}
