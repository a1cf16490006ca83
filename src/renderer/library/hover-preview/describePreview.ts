import type { PageVisibility } from '../../../contracts/host/library.ts';
import type { DocumentLocator } from '../../../contracts/host/pages.ts';
import { kindOfNamedFile } from '../../../foundation/model/files/fileKinds.ts';
import type { Texts } from '../../../foundation/messages/texts.ts';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import { isPrivateToViewer } from '../../client/team/teamBotRules.ts';
import { externalDocKindOf } from '../externalDocKinds.ts';
import type { LibraryItem } from '../items.ts';
import type { LibraryMediaItem } from '../media/collectMedia.ts';
import { text } from './messages.ts';

export type PreviewBody =
  | { kind: 'image' | 'video'; source: string }
  | { kind: 'link'; url: string }
  | { kind: 'file-text'; source: string }
  | { kind: 'document'; locator: DocumentLocator; updatedAtMs: number | null }
  | { kind: 'picture'; url: string };

export interface PreviewSubject {
  typeLabel: string;
  body: PreviewBody | null;
  timestampMs: number | null;
  privacy: PageVisibility | null;
}

type Described = Pick<PreviewSubject, 'typeLabel' | 'body'>;

function describeMedia({ say }: Texts, item: LibraryMediaItem): Described {
  if (item.kind === 'link') return { typeLabel: say(text.link), body: { kind: 'link', url: item.url } };
  const { kind, source, name } = item;
  if (kind !== 'file') return { typeLabel: say(text[kind]), body: { kind, source } };
  const fileKind = kindOfNamedFile(name, source);
  if (fileKind !== 'markdown' && fileKind !== 'text') return { typeLabel: say(text.file), body: null };
  return {
    typeLabel: say(fileKind === 'markdown' ? text.markdown : text.textFile),
    body: { kind: 'file-text', source },
  };
}

function describe(texts: Texts, item: LibraryItem): Described | null {
  const { say } = texts;
  switch (item.kind) {
    case 'page': {
      const { page } = item;
      if (page.kind === 'canvas') return { typeLabel: say(text.page), body: null };
      const { storeId, documentId, updatedAtMs } = page;
      return {
        typeLabel: say(text.page),
        body: { kind: 'document', locator: { storeId, documentId }, updatedAtMs },
      };
    }
    case 'app': {
      const url = item.app.proposal.previewImageUrl;
      return { typeLabel: say(text.app), body: url ? { kind: 'picture', url } : null };
    }
    case 'external-doc':
      return {
        typeLabel: say(externalDocKindOf(item.doc).label),
        body: { kind: 'link', url: item.doc.url },
      };
    case 'media':
      return describeMedia(texts, item.item);
    case 'visual':
      return { typeLabel: say(text.visual), body: null };
    case 'store-file':
      return null;
  }
}

/** Who may see an item. Null where the app doesn't know, as for documents in other services. */
function privacyOf(item: LibraryItem, agent: AgentRow): PageVisibility | null {
  switch (item.kind) {
    case 'page':
      return item.page.visibility;
    case 'app':
      return item.app.proposal.visibility;
    case 'external-doc':
      return null;
    default:
      return isPrivateToViewer(agent) && !agent.isGroup ? 'private' : null;
  }
}

/** Null for what has no preview. */
export function describeItem(texts: Texts, item: LibraryItem, agent: AgentRow): PreviewSubject | null {
  const described = describe(texts, item);
  if (!described) return null;
  return { ...described, timestampMs: item.timestampMs, privacy: privacyOf(item, agent) };
}
