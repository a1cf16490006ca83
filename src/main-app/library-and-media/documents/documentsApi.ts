import type {
  DocumentAsset,
  DocumentSaved,
  DocumentShare,
  DocumentSnapshot,
} from '../../../contracts/host/library.ts';
import type { DocumentLocator, DocumentVisibility } from '../../../contracts/host/pages.ts';
import { hashText } from '../../../foundation/hashText.ts';
import { documentAssetPath, documentPath } from '../../../foundation/model/documents/documentFiles.ts';
import { titleOfDocument } from '../../../foundation/model/documents/documentTitle.ts';
import { documentLinkOf } from '../../../foundation/model/links/documentLinks.ts';
import { createKeyedTaskQueue } from '../../../foundation/tasks/taskQueue.ts';
import {
  type AgentStoreDocumentOwnerView,
  AgentStoreDocumentVisibility as WireVisibility,
  AgentStoreMethods,
} from '../../../proto/duzaziru/v1/agent_store_pb.js';
import { AttachmentsMethods } from '../../../proto/duzaziru/v1/attachments_pb.js';
import { serviceOf } from '../../../proto/serviceOf.ts';
import { type BotClientDeps, botClient } from '../../bot-services/clients/botClient.ts';
import { isHidden } from '../isHidden.ts';
import { throwDocumentReadFailure, mapDocumentWriteFailure } from './documentFailures.ts';

export const StoreService = serviceOf('duzaziru.v1.AgentStoreService', AgentStoreMethods);
const GroupChatService = serviceOf('duzaziru.v1.OrvoBotService', AttachmentsMethods);

export interface DocumentsApi {
  getDocument(locator: DocumentLocator, groupChatId?: string): Promise<DocumentSnapshot>;
  getDocumentEditRight(locator: DocumentLocator): Promise<{ canEdit: boolean }>;
  /** A stored version with another revision stays as it is. */
  saveDocument(locator: DocumentLocator, source: string, revision: string): Promise<DocumentSaved>;
  setDocumentVisibility(
    locator: DocumentLocator,
    visibility: DocumentVisibility,
  ): Promise<DocumentShare | null>;
  getDocumentAssets(
    locator: DocumentLocator,
    names: readonly string[],
    groupChatId?: string,
  ): Promise<DocumentAsset[]>;
  /** What is still being read belongs to the account that leaves. */
  forget(): void;
}

interface StoredDocument {
  content: string;
  documentOwnerView?: AgentStoreDocumentOwnerView | undefined;
}

const visibilities: ReadonlyMap<WireVisibility | undefined, DocumentVisibility> = new Map([
  [WireVisibility.PRIVATE, 'private'],
  [WireVisibility.TEAM, 'team'],
  [WireVisibility.PUBLIC, 'public'],
]);

/** The backend drops or adds blank lines at the end. */
const revisionOf = (source: string) => hashText(source.trimEnd());

function shareOf(
  locator: DocumentLocator,
  view: AgentStoreDocumentOwnerView | undefined,
): DocumentShare | null {
  const visibility = visibilities.get(view?.visibility);
  if (!view || !visibility) return null;
  return {
    visibility,
    canShareToTeam: view.canShareToTeam,
    canSharePublic: true,
    pageUrl: documentLinkOf(locator),
  };
}

export function createDocumentsApi(deps: BotClientDeps): DocumentsApi {
  const store = botClient(StoreService, deps);
  const groupChats = botClient(GroupChatService, deps);
  const writes = createKeyedTaskQueue();
  const reading = new Map<string, { wanted: 'text' | 'right'; document: Promise<StoredDocument> }>();
  /** How many saves of each document have arrived. */
  const written = new Map<string, number>();
  const keyOf = ({ storeId, documentId }: DocumentLocator) => `${storeId}/${documentId}`;

  const read = ({ storeId, documentId }: DocumentLocator): Promise<StoredDocument> =>
    store
      .service()
      .readAgentStoreFile({ storeId, relativePath: documentPath(documentId) }, store.callOptions);
  /** A read that was under way during a save may have the text from before. */
  async function readNewest(locator: DocumentLocator): Promise<StoredDocument> {
    const key = keyOf(locator);
    const before = written.get(key);
    const document = await read(locator);
    return written.get(key) === before ? document : readNewest(locator);
  }
  /**
   * A page asks for the text and for the right to edit it at the same time: one read answers both. A page that asks for
   * the text again has heard of a newer one.
   */
  function readFor(wanted: 'text' | 'right', locator: DocumentLocator): Promise<StoredDocument> {
    const key = keyOf(locator);
    const known = reading.get(key);
    if (known && known.wanted !== wanted) {
      reading.delete(key);
      return known.document;
    }
    const started = { wanted, document: readNewest(locator) };
    reading.set(key, started);
    const end = () => {
      if (reading.get(key) === started) reading.delete(key);
    };
    started.document.then(end, end);
    return started.document;
  }
  /** A group chat shows documents to all its members. */
  async function orFromGroupChat<Answer>(
    locator: DocumentLocator,
    groupChatId: string | undefined,
    fromStore: () => Promise<Answer>,
    fromChat: (document: Awaited<ReturnType<typeof readGroupChat>>) => Answer,
  ): Promise<Answer> {
    try {
      return await fromStore();
    } catch (failure) {
      if (groupChatId === undefined || !isHidden(failure)) throw failure;
      const document = await readGroupChat(groupChatId, locator).catch((error: unknown) => {
        throw isHidden(error) ? failure : error;
      });
      return fromChat(document);
    }
  }
  const readGroupChat = (groupChatId: string, locator: DocumentLocator) =>
    groupChats.service().readOrvoBotGroupChatDocument({ groupChatId, ...locator }, groupChats.callOptions);

  const snapshotOf = (
    locator: DocumentLocator,
    { content: source, documentOwnerView }: StoredDocument,
  ): DocumentSnapshot => ({
    locator,
    title: titleOfDocument(source) ?? '',
    source,
    revision: revisionOf(source),
    share: shareOf(locator, documentOwnerView),
  });

  return {
    getDocument: (locator, groupChatId) =>
      orFromGroupChat(
        locator,
        groupChatId,
        async () => snapshotOf(locator, await readFor('text', locator)),
        ({ content }) => snapshotOf(locator, { content }),
      ).catch((error: unknown) => throwDocumentReadFailure(error, locator)),
    getDocumentEditRight: async (locator) => ({
      canEdit: (await readFor('right', locator)).documentOwnerView !== undefined,
    }),
    saveDocument: (locator, source, revision) =>
      writes.run(keyOf(locator), async () => {
        try {
          // The backend has no condition for this write, so what it would replace is looked at just before.
          const current = snapshotOf(locator, await read(locator));
          if (current.revision !== revision && current.revision !== revisionOf(source))
            return { kind: 'changed', current };
          const { title } = await store
            .service()
            .writeAgentStoreDocument({ ...locator, source }, store.callOptions);
          const key = keyOf(locator);
          written.set(key, (written.get(key) ?? 0) + 1);
          reading.delete(key);
          return { kind: 'saved', locator, title, revision: revisionOf(source) };
        } catch (error) {
          return mapDocumentWriteFailure(error, locator);
        }
      }),
    async setDocumentVisibility(locator, visibility) {
      const wire = [...visibilities].find(([, known]) => known === visibility)![0]!;
      try {
        const share = shareOf(locator, (await read(locator)).documentOwnerView);
        const set = await store
          .service()
          .setAgentStoreDocumentVisibility({ ...locator, visibility: wire }, store.callOptions);
        reading.delete(keyOf(locator));
        const stands = visibilities.get(set.visibility);
        return share && stands ? { ...share, visibility: stands } : null;
      } catch (error) {
        return mapDocumentWriteFailure(error, locator);
      }
    },
    getDocumentAssets: (locator, names, groupChatId) =>
      orFromGroupChat(
        locator,
        groupChatId,
        async () => {
          const nameByPath = new Map(
            names.flatMap((name) => {
              const path = documentAssetPath(locator.documentId, name);
              return path ? [[path, name] as const] : [];
            }),
          );
          if (nameByPath.size === 0) return [];
          const { instructions } = await store
            .service()
            .presignAgentStoreReads(
              { storeId: locator.storeId, relPaths: [...nameByPath.keys()] },
              store.callOptions,
            );
          return instructions.flatMap(({ relPath, url, expiresAtMs }) => {
            const name = nameByPath.get(relPath);
            return name === undefined || !url ? [] : [{ name, url, expiresAtMs: Number(expiresAtMs) }];
          });
        },
        ({ assets }) =>
          assets
            .filter(({ name }) => names.includes(name))
            .map(({ name, url, expiresAtMs }) => ({ name, url, expiresAtMs: Number(expiresAtMs) })),
      ),
    forget: () => reading.clear(),
  };
}
