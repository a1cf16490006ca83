import { Code, ConnectError, type HandlerContext } from '@connectrpc/connect';
import {
  documentAssetPath,
  DOCUMENTS_FOLDER,
  documentPath,
} from '../../foundation/model/documents/documentFiles.ts';
import {
  AgentStoreDocumentVisibility as Visibility,
  AgentStoreKind,
  AgentStoreListingMode,
  AgentStoreMethods,
  AgentStoreShareVisibility,
} from '../../proto/duzaziru/v1/agent_store_pb.js';
import { AttachmentsMethods } from '../../proto/duzaziru/v1/attachments_pb.js';
import { backendMethods, callerOf } from '../backend/methods.ts';
import { canvasesOf, findCanvas, storeIdOf } from '../pages/canvases.ts';
import { pageOf } from '../pages/pageOf.ts';
import type { CloudParts } from '../parts.ts';
import { pictureAddressAt } from '../pictures/pictures.ts';
import type { CloudAccount } from '../world/accounts.ts';
import { nameOf, teamsOf } from '../world/teams.ts';
import {
  type CloudDocument,
  documentsOf,
  documentTitleOf,
  findDocument,
  linkOfDocument,
  writeDocument,
} from './documents.ts';

const VISIBILITY = { private: Visibility.PRIVATE, team: Visibility.TEAM, public: Visibility.PUBLIC };
const MOST_SHARES_PER_PAGE = 10;
const SIGNED_FOR_MS = 15 * 60_000;
const DOCUMENT_FILE = new RegExp(`^${DOCUMENTS_FOLDER}/([^/]+)/(.+)$`);

/** The stores of users, as far as documents and shared canvases lie in them. */
export function storeMethods({ clock, websiteUrl, objectStore }: CloudParts) {
  const seen = (context: HandlerContext, storeId: string, documentId: string) => {
    const viewer = callerOf(context);
    const found = findDocument(viewer, storeId, documentId);
    if (!found) throw new ConnectError('There is no such document.', Code.NotFound);
    return { viewer, ...found };
  };
  const owned = (context: HandlerContext, storeId: string, documentId: string) => {
    const found = seen(context, storeId, documentId);
    if (found.viewer !== found.owner)
      throw new ConnectError('This document isn’t yours.', Code.PermissionDenied);
    return found;
  };
  const signedAssets = (owner: CloudAccount, { assets }: CloudDocument) =>
    Object.entries(assets).map(([name, seedOrPath]) => ({
      name,
      ...(seedOrPath.startsWith('/')
        ? objectStore.signRead(owner, seedOrPath)
        : {
            url: pictureAddressAt(websiteUrl())('landscape', seedOrPath, 'png'),
            expiresAtMs: BigInt(Math.floor(clock.now()) + SIGNED_FOR_MS),
          }),
    }));

  return [
    backendMethods('AgentStoreService', AgentStoreMethods, {
      readAgentStoreFile({ storeId, relativePath }, context) {
        const [, id = '', file] = DOCUMENT_FILE.exec(relativePath) ?? [];
        const { viewer, owner, document } = seen(context, storeId, id);
        if (documentPath(id) !== `${DOCUMENTS_FOLDER}/${id}/${file}`)
          throw new ConnectError('This file isn’t a text.', Code.InvalidArgument);
        return {
          content: document.source,
          ...(viewer === owner && {
            documentOwnerView: {
              visibility: VISIBILITY[document.visibility],
              canShareToTeam: teamsOf(owner).all.length > 0,
            },
          }),
        };
      },
      writeAgentStoreDocument({ storeId, documentId, source }, context) {
        const { owner, document } = owned(context, storeId, documentId);
        writeDocument(owner, document, source, clock.now());
        return {
          etag: `${document.updatedAtMs}`,
          title: documentTitleOf(document),
          url: linkOfDocument(owner, document),
        };
      },
      setAgentStoreDocumentVisibility({ storeId, documentId, visibility }, context) {
        const { owner, document } = owned(context, storeId, documentId);
        const known = Object.entries(VISIBILITY).find(([, wire]) => wire === visibility);
        if (!known) throw new ConnectError('There is no such visibility.', Code.InvalidArgument);
        document.visibility = known[0] as CloudDocument['visibility'];
        return { visibility, url: linkOfDocument(owner, document) };
      },
      presignAgentStoreReads({ storeId = '', relPaths }, context) {
        return {
          instructions: relPaths.flatMap((relPath) => {
            const [, id = '', name = ''] = DOCUMENT_FILE.exec(relPath) ?? [];
            const { owner, document } = seen(context, storeId, id);
            const asset = signedAssets(owner, document).find((signed) => signed.name === name);
            return asset ? [{ relPath, url: asset.url, expiresAtMs: asset.expiresAtMs }] : [];
          }),
        };
      },
      listAgentStores(_, context) {
        const account = callerOf(context);
        return { stores: [{ storeId: storeIdOf(account), kind: AgentStoreKind.USER }], hasMore: false };
      },
      listAgentStoreDirectory({ storeId, relativePath, ...request }, context) {
        const account = callerOf(context);
        const [root, id, ...deeper] = relativePath.split('/').filter(Boolean);
        if (storeId !== storeIdOf(account) || root !== DOCUMENTS_FOLDER || deeper.length > 0)
          throw new ConnectError('There is no such folder.', Code.NotFound);
        const documents = documentsOf(account).filter((document) => id === undefined || document.id === id);
        if (documents.length === 0) throw new ConnectError('There is no such folder.', Code.NotFound);
        const files = documents.flatMap((document) => [
          // When they came isn’t known.
          ...Object.keys(document.assets).map((name) => ({ relPath: documentAssetPath(document.id, name)! })),
          {
            relPath: documentPath(document.id),
            etag: `${document.updatedAtMs}`,
            sizeBytes: BigInt(Buffer.byteLength(document.source)),
            lastModifiedMs: BigInt(Math.floor(document.updatedAtMs)),
          },
        ]);
        const { page, nextPageToken } = pageOf(files, request);
        const listingComplete = nextPageToken === '';
        return { files: page, nextPageToken, mode: AgentStoreListingMode.FLAT, listingComplete };
      },
      listSharedAgentStores({ limit, createdBeforeShareId }, context) {
        const viewer = callerOf(context);
        const teamIds = teamsOf(viewer).all.map(({ id }) => id);
        const shared = viewer.allAccounts().flatMap((owner) => {
          const owningTeamId = teamsOf(owner).all.find(({ id }) => teamIds.includes(id))?.id;
          if (owner === viewer || owningTeamId === undefined) return [];
          return canvasesOf(owner)
            .filter(({ id, visibility }) => visibility === 'team' && findCanvas(viewer, storeIdOf(owner), id))
            .map((canvas) => ({
              shareId: `share-${canvas.id}`,
              storeId: storeIdOf(owner),
              pathPrefix: `canvases/${canvas.id}`,
              visibility: AgentStoreShareVisibility.TEAM,
              createdAtMs: canvas.createdAtMs,
              // The share of a deleted page stays on the list.
              ...(canvas.isDeleted && { revokedAtMs: canvas.updatedAtMs }),
              owningUserId: owner.identity.userId,
              owningTeamId,
              ownerDisplayName: nameOf(owner),
              kind: AgentStoreKind.USER,
            }));
        });
        const newestFirst = shared.toSorted((a, b) => b.createdAtMs - a.createdAtMs);
        const from = newestFirst.findIndex(({ shareId }) => shareId === createdBeforeShareId) + 1;
        const listings = newestFirst.slice(from, from + Math.min(limit, MOST_SHARES_PER_PAGE));
        const last = listings.at(-1);
        return {
          listings,
          hasMore: last !== newestFirst.at(-1),
          nextCreatedBeforeMs: last?.createdAtMs,
          nextCreatedBeforeShareId: last?.shareId,
        };
      },
    }),
    backendMethods('OrvoBotService', AttachmentsMethods, {
      readOrvoBotGroupChatDocument({ groupChatId, storeId, documentId }, context) {
        const viewer = callerOf(context);
        // Whoever is in the chat may see what was shown there.
        const owner = viewer.allAccounts().find((account) => storeIdOf(account) === storeId);
        const document = owner && documentsOf(owner).find(({ id }) => id === documentId);
        if (!owner || !document || !viewer.bots.find(groupChatId)?.memberIds)
          throw new ConnectError('There is no such document.', Code.NotFound);
        return { content: document.source, assets: signedAssets(owner, document) };
      },
    }),
  ];
}
