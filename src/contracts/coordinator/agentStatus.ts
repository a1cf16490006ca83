import { ATTACHMENT_KINDS } from '../../foundation/model/previews/attachmentTexts.ts';
import { agentId, anyValue, choice, flag, number, text } from '../../foundation/validate/namedValidators.ts';
import {
  type Checked,
  rpcArray,
  rpcNullable,
  rpcObject,
  rpcOptional,
  rpcRecord,
} from '../../foundation/validate/rpcValidator.ts';
import { rpcVariants } from '../../foundation/validate/rpcVariants.ts';

const previewSource = rpcVariants('kind', {
  message_text: { text, copy: rpcOptional(rpcRecord(anyValue)) },
  sent_agent_message: { recipient: text, text },
  received_agent_message: { sender: text, text },
  sent_attachments: {
    count: number,
    kinds: rpcArray(rpcObject({ kind: choice(...ATTACHMENT_KINDS), count: number })),
  },
  sent_link: { url: text },
  widget_prompt: { prompt: text },
  widget_answered: { prompt: text, answer: text, answerAction: rpcOptional(text) },
  widget_options: { prompt: text, options: rpcArray(text), optionActions: rpcOptional(rpcArray(text)) },
});

export const agentLiveStatus = rpcObject({
  isRunning: flag,
  awaitingUserResponse: rpcOptional(
    rpcNullable(rpcObject({ reason: text, reasonCopy: rpcOptional(anyValue), since: number })),
  ),
  awaitingSessionIds: rpcOptional(rpcArray(text)),
});

export const agentClientStatus = rpcObject({
  lastViewedAt: rpcOptional(number),
  lastActivityAt: rpcOptional(number),
  unreadThreadCount: rpcOptional(number),
  lastMessageId: rpcOptional(rpcNullable(text)),
  lastMessageTaskId: rpcOptional(rpcNullable(text)),
  lastMessagePreview: rpcOptional(rpcNullable(text)),
  lastMessagePreviewSource: rpcOptional(rpcNullable(previewSource)),
  notifyOnUpdatesEnabled: rpcOptional(flag),
  isHiddenFromSidebar: rpcOptional(flag),
});

/** What the host needs of a Bot's state to notify the user. If `live` or `client` is missing, it hasn't changed. */
export const agentStatusFrame = rpcObject({
  agentId,
  live: rpcOptional(rpcNullable(agentLiveStatus)),
  client: rpcOptional(agentClientStatus),
});
export type AgentStatusFrame = Checked<typeof agentStatusFrame>;

export const agentIdentity = rpcObject({
  id: agentId,
  name: text,
  namedBy: rpcOptional(text),
  isGroup: flag,
  memberIds: rpcArray(text),
  people: rpcOptional(rpcArray(rpcObject({ displayName: text }))),
  avatarShape: rpcOptional(rpcNullable(text)),
  avatarColor: rpcOptional(rpcNullable(text)),
  /** The key of a photo that the host fetches. */
  avatarPhoto: rpcOptional(rpcNullable(text)),
});
export type AgentIdentity = Checked<typeof agentIdentity>;

/** A row of the box's roster. Bots on the server have no `status` there: the backend tells theirs. */
export const listedAgent = rpcObject({ identity: agentIdentity, status: rpcOptional(agentStatusFrame) });
export type ListedAgent = Checked<typeof listedAgent>;
