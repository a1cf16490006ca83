import {
  OrvoBotRosterChangeKind as ChangeKind,
  OrvoBotUserSettingsField as Field,
} from '../../proto/duzaziru/v1/transcripts_pb.js';
import { recordOf } from '../bots/botRecord.ts';
import type { Bot } from '../world/bot.ts';
import type { RosterChange } from '../world/bots.ts';
import type { SettingsField } from '../world/settings.ts';
import { frameOf, type WatchFrame } from './transcriptRows.ts';

const changeKinds: Record<RosterChange, ChangeKind> = {
  created: ChangeKind.AGENT_CREATED,
  edited: ChangeKind.AGENT_UPDATED,
  deleted: ChangeKind.AGENT_DELETED,
};

export const rosterFrame = (bot: Bot, change: RosterChange, nowMs: number): WatchFrame =>
  frameOf({
    case: 'rosterChanged',
    value: {
      kind: changeKinds[change],
      agentId: bot.id,
      changedAtMs: BigInt(nowMs),
      ...(change !== 'deleted' && { agent: recordOf(bot) }),
    },
  });

const settingsFields: Record<SettingsField, Field> = {
  hasSeenOnboarding: Field.HAS_SEEN_ONBOARDING,
  pinnedAgents: Field.PINNED_AGENTS,
  sidebarSections: Field.SIDEBAR_SECTIONS,
  mainAgentId: Field.MAIN_AGENT,
  zellToolAccess: Field.ZELL_TOOL_ACCESS,
  autoReviewInstructions: Field.AUTO_REVIEW,
  cart: Field.CART,
  libraryPins: Field.LIBRARY_PINS,
  mcpServers: Field.MCP_SERVERS,
};

export const settingsFrame = (fields: readonly SettingsField[], nowMs: number): WatchFrame =>
  frameOf({
    case: 'rosterChanged',
    value: {
      kind: ChangeKind.USER_SETTINGS_CHANGED,
      changedAtMs: BigInt(nowMs),
      changedFields: fields.map((field) => settingsFields[field]),
    },
  });
