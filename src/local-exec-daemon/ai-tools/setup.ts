import type { AiToolSource } from '../executor/executorRequest.ts';

export interface SetupItem {
  kind: 'mcp_server' | 'plugin' | 'skill' | 'command';
  title: string;
  excerpt?: string;
}

export interface SessionSummary {
  count: number;
  lastActiveAtMs?: number;
}

export interface HistoryEntry {
  text: string;
  atMs?: number;
}

/** Names only: the settings of a server, which hold its keys, never leave this computer. */
export interface ToolSetup {
  items: SetupItem[];
  sessions: SessionSummary;
  history: HistoryEntry[];
}

export type Discovery = { source: AiToolSource } & ({ isSetUp: false } | ({ isSetUp: true } & ToolSetup));

const MAX_TITLE_LENGTH = 120;

export const itemOf = (kind: SetupItem['kind'], name: string): SetupItem => ({
  kind,
  title: name
    .replace(/[\p{C}\s]+/gu, ' ')
    .trim()
    .slice(0, MAX_TITLE_LENGTH),
});
