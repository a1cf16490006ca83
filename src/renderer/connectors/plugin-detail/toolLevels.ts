import { useState } from 'react';
import type { McpServerSummary, McpServerTool } from '../../../contracts/host/connectors.ts';
import { shownValue } from '../../../foundation/resources/readState.ts';
import type { ToolPermissionLevel } from '../../../foundation/model/connectors/toolPermissions.ts';
import { useToastOnceClosed } from '../../client/notices/useToastOnceClosed.ts';
import { useClient } from '../../client/useClient.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import {
  applyAutoReviewLock,
  type AutoReviewLock,
  needsConnectorWriteApproval,
  useAutoReviewLock,
} from './autoReviewLock.ts';
import { text } from './messages.ts';

export type ToolGroup = 'reads' | 'writes';
export type GroupLevel = Exclude<ToolPermissionLevel, 'blocked'>;

export interface ToolLevels {
  lock: AutoReviewLock;
  groupLevel(group: ToolGroup): GroupLevel;
  /** `auto_review`: as its group. */
  toolLevel(tool: McpServerTool): ToolPermissionLevel;
  setGroup(group: ToolGroup, level: GroupLevel): void;
  setTool(tool: McpServerTool, level: ToolPermissionLevel): void;
  hasFailed: boolean;
}

/** What was just chosen shows at once, and until the list has it. */
export function useToolLevels(server: McpServerSummary, tools: readonly McpServerTool[]): ToolLevels {
  const { mcp, teamPolicy } = useClient();
  const lock = useAutoReviewLock();
  const needsWriteApproval = useStoreSelector(teamPolicy.snapshots, (state) =>
    needsConnectorWriteApproval(server, shownValue(state)),
  );
  const [chosen, setChosen] = useState<ReadonlyMap<string, { level: ToolPermissionLevel }>>(new Map());
  const [hasFailed, setHasFailed] = useState(false);
  const say = useTranslate();
  const toastOnceClosed = useToastOnceClosed();

  async function save(key: string, level: ToolPermissionLevel, change: Partial<Change>) {
    setHasFailed(false);
    const choice = { level };
    setChosen((all) => new Map(all).set(key, choice));
    await mcp.setToolPermissions({ serverId: server.id, tools: {}, ...change }).catch(() => {
      setHasFailed(true);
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

  return {
    lock,
    hasFailed,
    groupLevel(group) {
      const isReadOnly = group === 'reads';
      const known = tools.find((tool) => (tool.isReadOnly === true) === isReadOnly)?.groupPermission;
      const groupPermission = chosen.get(group)?.level ?? known;
      const held = applyAutoReviewLock(
        { isReadOnly, needsWriteApproval, ...(groupPermission && { groupPermission }) },
        lock,
      ).groupPermission;
      return held === undefined ? 'auto_review' : held === 'blocked' ? 'needs_approval' : held;
    },
    toolLevel(tool) {
      const own = chosen.get(`tool ${tool.name}`)?.level ?? tool.permission ?? 'auto_review';
      if (own === 'auto_review') return own;
      return applyAutoReviewLock({ ...tool, needsWriteApproval, permission: own }, lock).permission ?? own;
    },
    setGroup: (group, level) => void save(group, level, { [group]: level }),
    setTool: ({ name }, level) => void save(`tool ${name}`, level, { tools: { [name]: level } }),
  };
}
