import { rpcMethod } from '../../../foundation/edge/declaration.ts';
import { isJsonValue } from '../../../foundation/validate/json.ts';
import { agentId, flag, nonEmptyText, text } from '../../../foundation/validate/namedValidators.ts';
import { payloadMatching } from '../../../foundation/validate/payload.ts';
import { rpcArray, rpcOptional, rpcRecord } from '../../../foundation/validate/rpcValidator.ts';
import {
  type CanvasConnectorOutcome,
  type CanvasLocator,
  type CanvasShare,
  type CanvasShareAccess,
  canvasLocator,
  canvasSharePrincipal,
  canvasVisibility,
  documentLocator,
  documentVisibility,
  pageReference,
} from '../pages.ts';
import type {
  CanvasAsset,
  CanvasDataValue,
  DocumentAsset,
  DocumentSaved,
  DocumentShare,
  DocumentSnapshot,
  LibraryDocs,
  LibraryPages,
  LibraryTeamPages,
  PageResolution,
} from '../library.ts';

const locator = canvasLocator;
const document = { locator: documentLocator };
const groupChatId = rpcOptional(nonEmptyText);
const jsonValue = payloadMatching('JSON value', isJsonValue);

type ShareAccessUpdate = { kind: 'unavailable' } | { kind: 'changed' | 'updated'; access: CanvasShareAccess };

export const canvasAndDocumentMethods = {
  openCanvasLink: rpcMethod().args({ url: text }),
  renameCanvas: rpcMethod<{ canvasId: string; title: string }>().args({ locator, title: nonEmptyText }),
  deleteCanvas: rpcMethod<CanvasLocator>().args({ locator }),
  readCanvasAsset: rpcMethod<CanvasAsset>().args({ locator, name: nonEmptyText, groupChatId }),
  refreshCanvasSources: rpcMethod<Record<string, CanvasDataValue>>().args({
    locator,
    sourceIds: rpcArray(nonEmptyText),
    now: flag,
    /** The backend has announced new answers, so it isn't asked to find more: that would never end. */
    areNew: rpcOptional(flag),
  }),
  runCanvasConnectorAction: rpcMethod<CanvasConnectorOutcome>().args({
    locator,
    connector: nonEmptyText,
    tool: nonEmptyText,
    arguments: rpcRecord(jsonValue),
    slot: nonEmptyText,
    value: jsonValue,
    agentId: rpcOptional(agentId),
    pressId: nonEmptyText,
  }),

  // Who sees a canvas
  getCanvasShare: rpcMethod<CanvasShare | null>().args({ locator }),
  setCanvasVisibility: rpcMethod<CanvasShare | null>().args({
    locator,
    visibility: canvasVisibility,
    openToTeam: rpcOptional(flag),
  }),
  getCanvasShareAccess: rpcMethod<{ kind: 'ready'; access: CanvasShareAccess }>().args({ locator }),
  updateCanvasShareAccess: rpcMethod<ShareAccessUpdate>().args({
    locator,
    principals: rpcArray(canvasSharePrincipal),
    expectedStateToken: text,
    openToTeam: rpcOptional(flag),
    openToOrganization: rpcOptional(flag),
  }),

  getDocument: rpcMethod<DocumentSnapshot>().args({ ...document, groupChatId }),
  getDocumentEditRight: rpcMethod<{ canEdit: boolean }>().args(document),
  saveDocument: rpcMethod<DocumentSaved>().args({
    ...document,
    source: text,
    /** The revision that the text builds on. */
    revision: nonEmptyText,
  }),
  setDocumentVisibility: rpcMethod<DocumentShare | null>().args({
    ...document,
    visibility: documentVisibility,
  }),
  getDocumentAssets: rpcMethod<DocumentAsset[]>().args({ ...document, names: rpcArray(text), groupChatId }),

  // The Library
  /** One answer for each reference, in their order. */
  resolveLibraryPages: rpcMethod<PageResolution[]>().args({
    refs: rpcArray(pageReference),
    includeDocuments: flag,
  }),
  listLibraryPages: rpcMethod<LibraryPages>().args({ includeDocuments: flag }),
  listLibraryTeamPages: rpcMethod<LibraryTeamPages>().args({ agentId }),
  listLibraryDocs: rpcMethod<LibraryDocs>().args({ agentId }),
};
