import { report, variants } from '../reportShape.ts';
import { agentId, codeToken, flag, member, nullable, positive, whole } from '../rules.ts';

const filled = (value: unknown): value is string => typeof value === 'string' && value.trim() !== '';

const canvas = report({ canvasId: filled }, { exact: true });
const document = report({ storeId: filled, documentId: filled }, { exact: true });
const artifact = variants('artifactType', { canvas, document });
const documentOnly = variants('artifactType', { document });

const alone = report({}, { exact: true });
const subject = variants('kind', {
  page: report({ ref: artifact.accepts }, { exact: true }),
  chat: alone,
  task: alone,
  computer: alone,
});

const surface = member(['chat', 'library', 'pane', 'mini_chat', 'deep_link']);
const place = { surface, inGroupChat: flag };

export const artifactEngagementReport = variants('action', {
  opened: report({ ref: artifact.accepts, ...place, ageMinutes: nullable(whole) }),
  edit_attempted: report({
    ref: documentOnly.accepts,
    ...place,
    canEdit: flag,
    trigger: member(['typing', 'toolbar', 'title', 'paste', 'shortcut']),
  }),
  edit_saved: report({ ref: documentOnly.accepts, ...place }),
  link_copied: report({
    ref: artifact.accepts,
    visibility: member(['private', 'team', 'public', 'unknown']),
  }),
  mini_chat_toggled: report({ subject: subject.accepts, isExpanded: flag, unreadCount: whole }),
  mini_chat_reply_read: report({
    subject: subject.accepts,
    surface: member(['mini_chat', 'chat']),
    replyCount: positive,
  }),
});

/** An artifact of a cloud coding run, from the click until it shows. */
export const cloudAgentArtifactReport = report({
  stage: member(['clicked', 'loaded', 'load_failed', 'retryable']),
  agentId,
  bcId: codeToken,
  kind: member(['image', 'video', 'file', 'log']),
});
