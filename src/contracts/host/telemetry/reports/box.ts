import { report, variants } from '../reportShape.ts';
import { atLeast0, codeToken, flag, member, optional, text } from '../rules.ts';

const REBUILD_KINDS = ['reconnecting', 'update', 'reset', 'recover'] as const;

export const accessBlockedReport = report({
  edge: member(['blocked', 'unblocked']),
  cause: member(['access_denied', 'no_storage', 'box_blocked']),
  accessReason: optional(codeToken),
  msBlocked: optional(atLeast0),
});

export const rebuildLifecycleReport = variants('kind', {
  escalation: report({
    action: member(['shown', 'keep_waiting', 'retry']),
    escalation: member(['unreachable', 'taking-longer']),
    rebuildKind: member(REBUILD_KINDS),
    elapsedMs: atLeast0,
  }),
  pending_stall: report({
    rebuildKind: member(REBUILD_KINDS),
    hasAck: flag,
    streamAttached: flag,
    elapsedMs: atLeast0,
  }),
});

export const boxVisibilityReport = report({
  event: member(['recreate', 'reconnect']),
  phase: member(['begin', 'heartbeat', 'stage_transition', 'end']),
  trigger: optional(member(['user', 'schedule', 'recovery', 'host'])),
  outcome: optional(member(['ready', 'failed', 'abandoned'])),
  operationId: optional(text),
  kind: optional(text),
  surface: optional(member(['foreground', 'background'])),
  stage: optional(text),
  migrationPhase: optional(text),
  fromStage: optional(text),
  stageElapsedMs: optional(atLeast0),
});

export const vncSessionReport = report({
  surface: member(['preview', 'overlay', 'modal']),
  phase: member(['open', 'connected', 'disconnected', 'failed', 'focus']),
  vncHost: optional(text),
  display: optional(text),
  durationMs: optional(atLeast0),
  sinceOpenMs: optional(atLeast0),
  failCode: optional(text),
  clean: optional(flag),
  reused: optional(flag),
  focusOwner: optional(member(['screen', 'page', 'none'])),
  focusLanded: optional(flag),
});

export const vncLivenessReport = report({
  phase: member(['post_connect']),
  stallMs: atLeast0,
  keys: atLeast0,
  clicks: atLeast0,
  moves: atLeast0,
  inBytes: atLeast0,
});

export const openComputerReport = report({
  trigger: member(['preview', 'card', 'handoff', 'palette', 'subagent', 'deep_link']),
  hadVncUrl: flag,
  monitorFocused: flag,
});
