import { STALE_HANDOFF } from '../../../contracts/coordinator/foreverBox.ts';
import {
  AUTO_OPEN_REFUSED,
  TAMB_BOT_TEMPLATE_NOT_FOUND,
} from '../../../contracts/coordinator/methods/templates.ts';
import {
  SKILL_PLUGIN_REMOVED,
  SKILL_PUBLISH_REFUSED,
} from '../../../contracts/coordinator/skillPublishing.ts';
import { ACCOUNT_CHANGED } from '../../../contracts/host/persistedSlices.ts';
import { TEAM_PICK_REFUSED } from '../../../foundation/model/accounts/teamPickRefusal.ts';
import { RULES_CHANGED } from '../../../foundation/model/settings/autoReviewRules.ts';

/** What the pages tell failures apart by: the area, then the reason. Gateway and host name some of them too. */
export const failureCodes = {
  cancelled: 'source/cancelled',
  malformedReply: 'source/malformed-reply',
  transport: 'source/transport-failure',
  unavailable: 'source/capability-unavailable',
  accountChanged: ACCOUNT_CHANGED,
  writeFailed: 'persistence/write-failed',
  /** The host's refusal of a write; stores meet it as the cause of `writeFailed`. */
  storeFull: 'TAMB-E0702',

  boxBlocked: 'box/blocked',
  boxWithoutStorage: 'box/no-storage',
  boxAccessDenied: 'box/access-denied',

  creationRefused: 'agent-create/refused',
  renameRefused: 'agent-rename/refused',
  manageRefused: 'agent-manage/refused',
  searchRateLimited: 'search/rate-limited',
  placeDetailsFailed: 'place-details/failed',
  placeDetailsUnavailable: 'place-details/unavailable',
  reviewStale: 'auto-review/stale',
  rulesChanged: RULES_CHANGED,
  handoffStale: STALE_HANDOFF,

  messageTooLong: 'send/message-too-long',
  agentUnavailable: 'send/agent-unavailable',
  agentWithoutAccess: 'send/agent-no-access',
  taskUnavailable: 'send/task-unavailable',
  attachmentStoreFull: 'send/attachment-store-full',
  attachmentTooLarge: 'send/attachment-too-large',
  attachmentMissing: 'send/attachment-missing',
  attachmentUploadFailed: 'send/attachment-upload-failed',
  emptyInput: 'send/empty-input',
  superseded: 'send/superseded',
  nonceMismatch: 'send/nonce-digest-mismatch',

  creditsRefused: 'credits/refused',
  creditsFailed: 'credits/failed',

  undialableLine: 'voice-call/undialable-line',

  templateNotFound: TAMB_BOT_TEMPLATE_NOT_FOUND,
  templateAutoOpenRefused: AUTO_OPEN_REFUSED,
  templateImportDenied: 'bot-template/import-access-denied',
  skillPublishRefused: SKILL_PUBLISH_REFUSED,
  skillPluginRemoved: SKILL_PLUGIN_REMOVED,
  mcpConfigRefused: 'mcp-config/refused',
  mcpAddRefused: 'mcp-add/refused',
  scmConnectRefused: 'scm-connect/refused',
  teamPickRefused: TEAM_PICK_REFUSED,
} as const;
