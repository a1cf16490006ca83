import type { EntryAuthor, TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import type { Texts } from '../../../foundation/messages/texts.ts';
import { isAgentComm } from './agentComms.ts';
import { entryTimestampOf, roleClassOf } from './entryTraits.ts';
import { text } from './messages.ts';

/** Who is looking. Without it, all on the user's side counts as the viewer's. */
export interface MessageAuthorAttribution {
  viewerAuthId: string;
  viewerIsOwner: boolean;
}

export type MessageAttribution =
  | { kind: 'own' | 'owner'; key: string }
  | { kind: 'member'; key: string; author: EntryAuthor }
  /** Someone who wrote through a channel or a shared Bot. */
  | { kind: 'external'; key?: undefined };

export interface DisplayedAuthor {
  author: { id: string; name: string };
  avatarUrl?: string;
  isPerson?: boolean;
}

export interface RowAccessibility {
  role: 'article' | 'note' | null;
  author?: string;
  timestampMs: number | null;
}

const OWNER_AUTHOR_ID = 'owner';

/** One key whether or not the entry names its author, so that a message stays in its group when it arrives. */
const OWN: MessageAttribution = { kind: 'own', key: 'user' };

function messageAttribution(
  entry: TranscriptEntry | undefined,
  viewer: MessageAuthorAttribution | undefined,
): MessageAttribution | null {
  if (!entry || !viewer) return null;
  if (entry.kind === 'user-attachment') return entry.author ? resolveAuthor(entry.author, viewer) : null;
  if (entry.kind !== 'message' || roleClassOf(entry) !== 'user') return null;
  if (entry.locallyAuthored || entry.fromUser?.authId === viewer.viewerAuthId) return OWN;
  if (entry.author) return resolveAuthor(entry.author, viewer);
  if (entry.channelSender || entry.fromUser) return { kind: 'external' };
  return viewer.viewerIsOwner ? OWN : { kind: 'owner', key: OWNER_AUTHOR_ID };
}

const resolveAuthor = (
  author: EntryAuthor,
  { viewerAuthId }: MessageAuthorAttribution,
): MessageAttribution =>
  author.id === viewerAuthId ? OWN : { kind: 'member', key: `${author.kind}:${author.id}`, author };

/** Whether the entry stands on the viewer's side of the conversation. */
export const isOwnEntry = (entry: TranscriptEntry, viewer?: MessageAuthorAttribution): boolean =>
  roleClassOf(entry) === 'user' && (messageAttribution(entry, viewer) ?? OWN).kind === 'own';

/** Whose bubble a row belongs to. */
export function authorKeyOf(entry: TranscriptEntry | undefined, viewer?: MessageAuthorAttribution): string {
  if (!entry) return '';
  const attributed = messageAttribution(entry, viewer)?.key;
  if (attributed !== undefined) return attributed;
  switch (entry.kind) {
    case 'send-message':
      return entry.author ? `member:${entry.author.id}` : 'assistant';
    case 'message':
      if (viewer && entry.author) return `${entry.author.kind}:${entry.author.id}`;
      if (viewer && entry.channelSender) return `channel:${entry.channelSender}`;
      if (entry.fromAgent) return `agent:${entry.fromAgent.id}`;
      if (entry.fromUser) return `human:${entry.fromUser.authId ?? entry.fromUser.name}`;
      return entry.toAgent ? `agent:${entry.toAgent.id}` : roleClassOf(entry);
    case 'voice-call':
    case 'labeler-question':
    case 'mcp-app':
      return 'assistant';
    default:
      return roleClassOf(entry);
  }
}

/** Null for the viewer and for the conversation's own Bot. */
export function displayedAuthorOf(
  { say }: Pick<Texts, 'say'>,
  entry: TranscriptEntry | undefined,
  viewer?: MessageAuthorAttribution,
): DisplayedAuthor | null {
  const named = ({ id, name }: EntryAuthor) => ({ id: id ?? name ?? '', name: name || say(text.someone) });
  if (entry?.kind === 'send-message') return entry.author ? { author: named(entry.author) } : null;
  const attribution = messageAttribution(entry, viewer);
  if (attribution?.kind === 'own') return null;
  if (attribution?.kind === 'member') return { author: named(attribution.author), isPerson: true };
  if (attribution?.kind === 'owner')
    return { author: { id: OWNER_AUTHOR_ID, name: say(text.owner) }, isPerson: true };
  if (entry?.kind !== 'message' || isAgentComm(entry)) return null;
  if (viewer && entry.author) return { author: named(entry.author) };
  if (entry.fromUser) {
    const { authId, name, avatarUrl } = entry.fromUser;
    return { author: named({ id: authId, name }), avatarUrl, isPerson: true };
  }
  return viewer && entry.channelSender
    ? { author: named({ name: entry.channelSender }), isPerson: true }
    : null;
}

export const showsAuthorName = (entry: TranscriptEntry, viewer?: MessageAuthorAttribution): boolean =>
  displayedAuthorOf({ say: () => '' }, entry, viewer) !== null;

export function rowAccessibility(
  texts: Texts,
  entry: TranscriptEntry,
  botName = '',
  viewer?: MessageAuthorAttribution,
): RowAccessibility {
  const timestampMs = entryTimestampOf(entry);
  const article = (author: string): RowAccessibility => ({ role: 'article', author, timestampMs });
  const bot = botName.trim() || texts.say(text.bot);
  const displayed = displayedAuthorOf(texts, entry, viewer)?.author.name;
  switch (entry.kind) {
    case 'message':
      return article(
        displayed ?? entry.fromAgent?.name ?? (roleClassOf(entry) === 'user' ? texts.say(text.you) : bot),
      );
    case 'send-message':
      return article(entry.author?.name || bot);
    case 'user-attachment':
    case 'voice-call':
      return article(displayed ?? texts.say(text.you));
    default:
      return { role: entry.kind === 'notice' ? 'note' : null, timestampMs };
  }
}
