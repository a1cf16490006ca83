import { reportOutcome } from '../../platform/errorReports.ts';
import { isAllowedStatus, localToolAskOf } from '../entries/localToolAsk.ts';
import type { EntriesFeedObserver } from '../transcript/entriesFeed.ts';
import type { LocalToolPermissionStore } from './localToolPermission.ts';

/** An ask that expires, or is denied on another device, leaves no approval on this one. */
export const retireApprovalsOfClosedAsks = ({
  retireApproval,
}: Pick<LocalToolPermissionStore, 'retireApproval'>): EntriesFeedObserver => ({
  onUpdated({ after }) {
    const ask = localToolAskOf(after);
    if (ask && ask.status !== 'pending' && !isAllowedStatus(ask.status))
      reportOutcome('local-tool-permission', retireApproval(ask.requestId));
  },
});
