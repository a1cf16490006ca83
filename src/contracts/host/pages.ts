import { parseAgentId } from '../../foundation/model/bots/agentId.ts';
import { parseAgentStoreId } from '../../foundation/model/bots/agentStores.ts';
import { parseCanvasId } from '../../foundation/model/bots/canvasId.ts';
import { choice, nonEmptyText, positiveInteger } from '../../foundation/validate/namedValidators.ts';
import { payloadRead } from '../../foundation/validate/payload.ts';
import { type Checked, rpcObject } from '../../foundation/validate/rpcValidator.ts';
import { rpcVariants } from '../../foundation/validate/rpcVariants.ts';

// A page is a canvas or a document that a Bot wrote and the Library shows.

const canvasId = payloadRead('canvas id', (value) => {
  const id = typeof value === 'string' ? parseCanvasId(value) : null;
  return id?.ok ? id.value : null;
});
const storeId = payloadRead('agent store id', parseAgentStoreId);
/** Names a folder in the store, so it has to be as plain as a Bot's id. */
const documentId = payloadRead('document id', parseAgentId);

export const canvasLocator = rpcVariants('kind', {
  /** In the store of the signed-in user, which the host looks up. */
  'active-user-store': { canvasId },
  store: { storeId, canvasId },
});
export type CanvasLocator = Checked<typeof canvasLocator>;

/** The code of calls that fail because their canvas was deleted, wherever that happened. */
export const CANVAS_DELETED = 'canvas/deleted';

export const documentLocator = rpcObject({ storeId, documentId });
export type DocumentLocator = Checked<typeof documentLocator>;

export const pageReference = rpcVariants('kind', {
  canvas: { storeId, canvasId },
  'active-user-store-canvas': { canvasId },
  document: { storeId, documentId },
});
export type PageReference = Checked<typeof pageReference>;

export const canvasVisibility = choice('private', 'team-view', 'public');
export type CanvasVisibility = Checked<typeof canvasVisibility>;

export const documentVisibility = choice('private', 'team', 'public');
export type DocumentVisibility = Checked<typeof documentVisibility>;

/** Who may see a canvas, beside its owner. */
export const canvasSharePrincipal = rpcVariants('kind', {
  user: { userId: positiveInteger },
  /** A 64-bit number as text. */
  group: { groupId: nonEmptyText },
  team: { teamId: positiveInteger },
});
export type CanvasSharePrincipal = Checked<typeof canvasSharePrincipal>;

export interface CanvasShare {
  visibility: CanvasVisibility;
  canShareToTeam: boolean;
  canSharePublic: boolean;
  pageUrl: string | null;
  teamShareBlockedByAdmin?: true;
  publicShareWithheldForEnterprise?: true;
  teamShareRequiresAccessList?: true;
  /** Absent while the canvas has none. */
  title?: string;
  canRename?: true;
  /** It lies in somebody else's store, where the user's Bots can't change it. */
  isForeign?: true;
}

export interface CanvasShareAccess {
  principals: CanvasSharePrincipal[];
  openToTeam: boolean;
  openToOrganization?: true;
  /** An update names the state that it was made from. */
  expectedStateToken: string;
  owningTeamId: number | null;
  organizationAudience?: { label: string; teams: { teamId: number; name: string }[] };
}

export type CanvasConnectorOutcome =
  'done' | 'sent_not_recorded' | 'not_connected' | 'refused' | 'unconfirmed' | 'failed';
