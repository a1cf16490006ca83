import { useEffect } from 'react';
import type { McpServerSummary, McpServerTool } from '../../../contracts/host/connectors.ts';
import type { TeamMemberPolicy } from '../../../contracts/host/teams.ts';
import type { ToolPermissionLevel } from '../../../foundation/model/connectors/toolPermissions.ts';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { useFeatureGate } from '../../client/experiments/featureGates.ts';
import { useClient } from '../../client/useClient.tsx';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';

export interface AutoReviewLock {
  /** `locked`: the team reviews whatever its members' Bots do. */
  lock: 'pending' | 'locked' | 'free';
  autoReview: 'on' | 'off' | 'pending';
  /** Whether tools that only read need no review. */
  readsAllowed: boolean;
}

/** How far reviews replace the levels that the user sets. */
export function useAutoReviewLock(): AutoReviewLock {
  const { teamPolicy, autoReviewInstructions } = useClient();
  useEffect(() => {
    void teamPolicy.load();
    void autoReviewInstructions.load();
  }, [teamPolicy, autoReviewInstructions]);
  const isEnforced = useStoreSelector(
    teamPolicy.snapshots,
    (state) => shownValue(state)?.autoReviewTeamEnforced,
  );
  const own = useStoreSelector(autoReviewInstructions.snapshots, shownValue);
  const allowsReads = useFeatureGate('tamb_mcp_allow_reads');
  const hasAllowlist = useFeatureGate('tamb_tool_allowlist');

  const lock = isEnforced === undefined ? 'pending' : isEnforced ? 'locked' : 'free';
  const isOn = lock === 'locked' || own?.isEnabled;
  return {
    lock,
    autoReview: isOn === undefined ? 'pending' : isOn ? 'on' : 'off',
    readsAllowed:
      allowsReads &&
      hasAllowlist &&
      lock !== 'pending' &&
      own?.isEnabled === true &&
      own.approvalMode === 'read_only',
  };
}

export type ToolRecord = Pick<McpServerTool, 'permission' | 'groupPermission' | 'isReadOnly'> & {
  /** The team wants each change of this connector approved. */
  needsWriteApproval?: boolean;
};

const effectiveOf = ({ permission, groupPermission }: ToolRecord) =>
  permission && permission !== 'auto_review' ? permission : (groupPermission ?? 'auto_review');

/** The levels that apply, whatever was set: where there are reviews, they replace "always". */
export function applyAutoReviewLock<Tool extends ToolRecord>(
  tool: Tool,
  { lock, autoReview, readsAllowed }: AutoReviewLock,
): Tool {
  const { permission, groupPermission } = tool;
  const mayStay = tool.isReadOnly === true && readsAllowed;
  const isCovered = !tool.isReadOnly && tool.needsWriteApproval === true;
  const withLevels = (levels: {
    permission: typeof permission;
    groupPermission: typeof groupPermission;
  }) => ({
    ...tool,
    ...levels,
  });
  if (!mayStay && (lock === 'locked' || isCovered)) {
    const group = reviewed(groupPermission);
    return withLevels({
      groupPermission: group,
      permission: permission === 'always_allow' ? (group ?? 'auto_review') : permission,
    });
  }
  if ((lock === 'free' && autoReview === 'off') || mayStay)
    return withLevels({
      groupPermission:
        !groupPermission || groupPermission === 'auto_review' ? 'always_allow' : groupPermission,
      permission: effectiveOf(tool) === 'auto_review' ? 'always_allow' : permission,
    });
  return tool;
}

/** The levels that can be chosen: those that wouldn't turn into another one at once. */
export const levelsToChoose = <Level extends ToolPermissionLevel>(
  levels: readonly Level[],
  member: 'permission' | 'groupPermission',
  tool: ToolRecord,
  lock: AutoReviewLock,
): Level[] =>
  levels.filter((level) => applyAutoReviewLock({ ...tool, [member]: level }, lock)[member] === level);

const reviewed = (level: ToolPermissionLevel | undefined) =>
  level === 'always_allow' ? 'auto_review' : level;

/** Whether the team wants to approve what Bots change through this connector. */
export function needsConnectorWriteApproval(
  { servedBy, url }: Pick<McpServerSummary, 'url' | 'servedBy'>,
  policy: Pick<TeamMemberPolicy, 'connectorWritesNeedApproval' | 'connectorWriteTrustedUrls'> | undefined,
): boolean {
  if (!policy?.connectorWritesNeedApproval) return false;
  const address = url && URL.parse(url)?.href;
  const isTrusted = address && policy.connectorWriteTrustedUrls?.includes(address);
  return !(servedBy === 'mivren' && isTrusted);
}
