import { credentialResolutionOf } from '../../../card-formats/credentialRequest.ts';
import type { SendMessageEntry } from '../../../card-formats/transcriptEntry.ts';
import { isUnknownRecord } from '../../../foundation/validate/records.ts';

export interface AnswerAddress {
  agentId: string;
  /** Empty for the default session. */
  sessionId: string;
}

/** These have no status: they are the other member's for as long as they stand. */
const CONNECTOR_OFFERS: readonly string[] = [
  'connector',
  'connectors',
  'email-offer',
  'onepassword-connect',
  'scm-connect',
];

/** Without group chats, these show their card to everybody. */
const OF_GROUP_CHATS: readonly string[] = ['auto-review-approval', 'connector-grant', 'meeting-join-consent'];

const isOpenLoginRequest = ({ message, credentialResolution }: SendMessageEntry): boolean =>
  message.type === 'credential-request' && credentialResolutionOf(credentialResolution) === null;

/** Whether the entry holds an ask or an approval that nobody has answered. */
export const isPendingRequest = ({ message }: SendMessageEntry): boolean =>
  [message.ask, message.approval].some((request) => isUnknownRecord(request) && request.status === 'pending');

export function isForAnotherMember(
  { targeted }: SendMessageEntry,
  viewerAuthId: string | undefined,
): boolean {
  const askedAuthId = targeted?.forUser?.authId;
  return viewerAuthId !== undefined && askedAuthId !== undefined && askedAuthId !== viewerAuthId;
}

/** The member of a group chat whom a request waits for, unless that is the viewer. The name may be empty. */
export function awaitedMemberOf(
  entry: SendMessageEntry,
  viewerAuthId: string | undefined,
  { hasGroupChats = true } = {},
): { name: string } | null {
  if (!isForAnotherMember(entry, viewerAuthId)) return null;
  if (!hasGroupChats && OF_GROUP_CHATS.includes(entry.message.type)) return null;
  const isOpen =
    isPendingRequest(entry) || isOpenLoginRequest(entry) || CONNECTOR_OFFERS.includes(entry.message.type);
  return isOpen ? { name: entry.targeted?.forUser?.name?.trim() ?? '' } : null;
}

/** A group chat shows a copy of the request; the Bot that asked waits in a conversation of its own. */
export function answerAddressOf({ targeted }: SendMessageEntry, shownIn: AnswerAddress): AnswerAddress {
  const { agentId, sessionId = '' } = targeted?.answerAt ?? {};
  return agentId ? { agentId, sessionId } : shownIn;
}
