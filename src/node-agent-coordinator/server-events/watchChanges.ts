import { parseAgentId } from '../../foundation/model/bots/agentId.ts';
import { withoutAbsent } from '../../foundation/withoutAbsent.ts';
import {
  OrvoBotBoxDiskPressureLevel as DiskPressure,
  type OrvoBotBoxState,
} from '../../proto/duzaziru/v1/agent_state_pb.js';
import { TambBoxRunState as RunState } from '../../proto/duzaziru/v1/box_pb.js';
import {
  OrvoBotUserSettingsField as Field,
  type OrvoBotComputerAction,
  OrvoBotRosterChangeKind,
  type OrvoBotTranscriptWatchPageTitleChanged,
  type OrvoBotTranscriptWatchRosterChanged,
} from '../../proto/duzaziru/v1/transcripts_pb.js';
import {
  type ComputerAction,
  type PageChange,
  type ServerBoxState,
  type ServerRosterChange,
  USER_SETTINGS_FIELDS,
  type UserSettingsField,
} from '../../contracts/coordinator/watchChanges.ts';

/** Null when nothing that the pages show has changed. */
export function mapPageTitleChange(changed: OrvoBotTranscriptWatchPageTitleChanged): PageChange | null {
  const { page, storeId, contentChanged, dataChangedRunId } = changed;
  const title = changed.title.trim();
  const change = { title, atMs: Number(changed.changedAtMs), contentChanged };
  if (page.case === 'canvasId') {
    const dataChangedIds = changed.dataChangedIds.filter((id) => id !== '');
    const hasNewData = dataChangedIds.length > 0;
    if (!page.value || !(title || hasNewData)) return null;
    return {
      page: { kind: 'canvas', canvasId: page.value },
      ...change,
      ...(hasNewData && { dataChangedIds }),
      ...(hasNewData && dataChangedRunId && { dataChangedRunId }),
    };
  }
  if (page.case === undefined || !title || !storeId || !page.value) return null;
  return { page: { kind: 'document', storeId, documentId: page.value }, ...change };
}

const settingsFields: Readonly<Record<number, UserSettingsField>> = {
  [Field.MCP_SERVERS]: 'mcpServers',
  [Field.TIME_ZONE]: 'timeZone',
  [Field.AUTO_REVIEW]: 'autoReview',
  [Field.PINNED_AGENTS]: 'pinnedAgents',
  [Field.SIDEBAR_SECTIONS]: 'sidebarSections',
  [Field.HAS_SEEN_ONBOARDING]: 'hasSeenOnboarding',
  [Field.MAIN_AGENT]: 'mainAgent',
  [Field.ZELL_TOOL_ACCESS]: 'zellToolAccess',
  [Field.JOB_ROLE]: 'jobRole',
  [Field.LIBRARY_PINS]: 'libraryPins',
  [Field.CART]: 'cart',
};

export function mapRosterChange(changed: OrvoBotTranscriptWatchRosterChanged): ServerRosterChange {
  if (changed.kind !== OrvoBotRosterChangeKind.USER_SETTINGS_CHANGED) {
    const agentId = parseAgentId(changed.agentId);
    return agentId === null ? { kind: 'resync' } : { kind: 'agent', agentId };
  }
  const fields = changed.changedFields.map((field) => settingsFields[field]);
  const known = fields.filter((field) => field !== undefined);
  // A newer backend may name settings that this version reads under another name.
  return known.length > 0 && known.length === fields.length
    ? { kind: 'user-settings', fields: known, explicit: true }
    : { kind: 'user-settings', fields: USER_SETTINGS_FIELDS, explicit: false };
}

export const mapComputerAction = (action: OrvoBotComputerAction): ComputerAction => {
  const { agentId, type, x, y, button, count, atMs } = action;
  return { agentId, type, x, y, button, count, atMs: Number(atMs) };
};

const runStates: Readonly<Record<number, ServerBoxState['runState']>> = {
  [RunState.ABSENT]: 'absent',
  [RunState.HIBERNATED]: 'hibernated',
  [RunState.RUNNING]: 'running',
  [RunState.STARTING]: 'starting',
};
const diskPressures: Readonly<Record<number, ServerBoxState['diskPressure']>> = {
  [DiskPressure.NONE]: 'none',
  [DiskPressure.SOFT]: 'soft',
  [DiskPressure.HARD]: 'hard',
};

export const mapBoxState = (state: OrvoBotBoxState): ServerBoxState => ({
  runState: runStates[state.runState] ?? 'unknown',
  isRecreateInFlight: state.recreateInFlight,
  hostVersion: state.hostVersion ?? null,
  diskPressure: diskPressures[state.diskPressure] ?? 'unknown',
  updatedAtMs: Number(state.updatedAtMs),
  ...withoutAbsent({
    isImageUpdateAvailable: state.imageUpdateAvailable,
    isHostUpdateAvailable: state.hostUpdateAvailable,
  }),
});
