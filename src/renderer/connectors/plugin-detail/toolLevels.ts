import { useState } from 'react';
import type { McpServerSummary, McpServerTool } from '../../../contracts/host/connectors.ts';
import type { MessageId } from '../../../foundation/messages/defineMessages.ts';
import { shownValue } from '../../../foundation/resources/readState.ts';
import type { ToolPermissionLevel } from '../../../foundation/model/connectors/toolPermissions.ts';
import { withMember } from '../../../foundation/withMember.ts';
import { useToastOnceClosed } from '../../client/notices/useToastOnceClosed.ts';
import { useClient } from '../../client/useClient.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import {
  applyAutoReviewLock,
  levelsToChoose,
  needsConnectorWriteApproval,
  type ToolRecord,
  useAutoReviewLock,
} from './autoReviewLock.ts';
import { text } from './messages.ts';

export type ToolGroup = 'reads' | 'writes';
export type GroupLevel = Exclude<ToolPermissionLevel, 'blocked'>;

export interface ToolLevels {
  /** Whether it is known if the team or a review overrides the levels. Until then, none can be shown or set. */
  isKnown: boolean;
  /** Whether the user has reviews let everything pass. */
  runsEverything: boolean;
  groupLevel(group: ToolGroup): GroupLevel;
  /** `auto_review`: the same as its group. */
  toolLevel(tool: McpServerTool): ToolPermissionLevel;
  /** The levels that can be chosen: those that wouldn't turn into another one at once. */
  groupChoices(group: ToolGroup): GroupLevel[];
  toolChoices(tool: McpServerTool): ToolPermissionLevel[];
  setGroup(group: ToolGroup, level: GroupLevel): void;
  setTool(tool: McpServerTool, level: ToolPermissionLevel): void;
  /** Whether the last choice couldn't be saved. */
  hasGroupFailed(group: ToolGroup): boolean;
  hasToolFailed(tool: McpServerTool): boolean;
}

/** The backend keeps levels for the servers that it lists, by their numbers, and for those of the product. */
export const hasToolLevels = (serverId: string) => /^\d+$|^orvo:/.test(serverId);

const GROUP_LEVELS: readonly GroupLevel[] = ['auto_review', 'always_allow', 'needs_approval'];
const OWN_LEVELS: readonly ToolPermissionLevel[] = ['always_allow', 'needs_approval', 'blocked'];
const keyOf = ({ name }: McpServerTool) => `tool ${name}`;

/** A new choice shows at once, and stays until the list has it. */
export function useToolLevels(server: McpServerSummary, tools: readonly McpServerTool[]): ToolLevels {
  const { autoReviewInstructions, mcp, teamPolicy } = useClient();
  const lock = useAutoReviewLock();
  const mode = useStoreSelector(autoReviewInstructions.snapshots, (state) => shownValue(state)?.approvalMode);
  const needsWriteApproval = useStoreSelector(teamPolicy.snapshots, (state) =>
    needsConnectorWriteApproval(server, shownValue(state)),
  );
  const [chosen, setChosen] = useState<ReadonlyMap<string, { level: ToolPermissionLevel }>>(new Map());
  const [failed, setFailed] = useState<ReadonlySet<string>>(new Set());
  const say = useTranslate();
  const toastOnceClosed = useToastOnceClosed();

  async function save(key: string, level: ToolPermissionLevel, change: Partial<Change>) {
    const noteFailed = (hasFailed: boolean) => setFailed((all) => new Set(withMember(all, key, hasFailed)));
    noteFailed(false);
    const choice = { level };
    setChosen((all) => new Map(all).set(key, choice));
    await mcp.setToolPermissions({ serverId: server.id, tools: {}, ...change }).catch(() => {
      noteFailed(true);
      toastOnceClosed(say(text.saveFailed), server.name);
    });
    setChosen((all) => {
      // A later choice is still on its way.
      if (all.get(key) !== choice) return all;
      const others = new Map(all);
      others.delete(key);
      return others;
    });
  }
  type Change = Omit<Parameters<typeof mcp.setToolPermissions>[0], 'serverId'>;

  const held = (tool: ToolRecord) => applyAutoReviewLock({ ...tool, needsWriteApproval }, lock);

  return {
    isKnown: lock.lock !== 'pending' && lock.autoReview !== 'pending',
    runsEverything: lock.lock === 'free' && mode === 'run_everything' && !needsWriteApproval,
    hasGroupFailed: (group) => failed.has(group),
    hasToolFailed: (tool) => failed.has(keyOf(tool)),
    groupChoices: (group) =>
      levelsToChoose(
        GROUP_LEVELS,
        'groupPermission',
        { isReadOnly: group === 'reads', needsWriteApproval },
        lock,
      ),
    toolChoices: (tool) => [
      'auto_review',
      ...levelsToChoose(OWN_LEVELS, 'permission', { ...tool, needsWriteApproval }, lock),
    ],
    groupLevel(group) {
      const isReadOnly = group === 'reads';
      const known = tools.find((tool) => (tool.isReadOnly === true) === isReadOnly)?.groupPermission;
      const groupPermission = chosen.get(group)?.level ?? known;
      const level = held({ isReadOnly, ...(groupPermission && { groupPermission }) }).groupPermission;
      return level === undefined ? 'auto_review' : level === 'blocked' ? 'needs_approval' : level;
    },
    toolLevel(tool) {
      const own = chosen.get(keyOf(tool))?.level ?? tool.permission ?? 'auto_review';
      if (own === 'auto_review') return own;
      return held({ ...tool, permission: own }).permission ?? own;
    },
    setGroup: (group, level) => void save(group, level, { [group]: level }),
    setTool: (tool, level) => void save(keyOf(tool), level, { tools: { [tool.name]: level } }),
  };
}

/** What Bots may change there at the moment, given all the levels. */
export function changeNoteOf(levels: ToolLevels, tools: readonly McpServerTool[]): MessageId {
  const writes = tools.filter(({ isReadOnly }) => !isReadOnly);
  const held = new Set(
    writes.map((tool) => {
      const level = levels.toolLevel(tool);
      return level === 'auto_review' ? levels.groupLevel('writes') : level;
    }),
  );
  if (held.has('always_allow') || (held.has('auto_review') && levels.runsEverything))
    return text.changesUnasked;
  return held.has('auto_review') || writes.length === 0 ? text.toolsNote : text.changesAsked;
}
