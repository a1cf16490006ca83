import type { ArgsOf } from '../../../../contracts/host/mainEdge.ts';
import {
  AccessRefusedError,
  isSharingDisabled,
  ShareRefusalError,
  ShareRunFailure,
} from '../../../client/sharing/shareErrors.ts';
import type { ShareChange } from '../../../client/sharing/vocabulary.ts';

type Report<Action> = Omit<Extract<ArgsOf<'reportBotShare'>, { action: Action }>, 'agentId' | 'audience'>;

export function changedReportOf(change: ShareChange): Report<'access_changed'> {
  const report = {
    action: 'access_changed',
    change: change.kind,
    principalKind: 'none',
    role: 'none',
  } as const;
  if (change.kind === 'create-link') return report;
  if (change.kind === 'remove') return { ...report, principalKind: change.principal.kind };
  if (change.kind !== 'set-general-access')
    return { ...report, principalKind: change.principal.kind, role: change.role };
  const { access } = change;
  if (access.kind === 'invited') return report;
  return {
    ...report,
    principalKind: access.kind === 'everyone' ? 'team' : 'organization',
    role: access.role,
  };
}

export function failureKindOf(error: unknown): Report<'write_failed'>['failure'] {
  if (error instanceof ShareRunFailure) return error.result;
  const isRefusal = error instanceof AccessRefusedError || error instanceof ShareRefusalError;
  return isRefusal || isSharingDisabled(error) ? 'refused' : 'other';
}
