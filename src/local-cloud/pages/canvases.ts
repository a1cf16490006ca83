import { createHash, randomUUID } from 'node:crypto';
import { gzipSync } from 'node:zlib';
import type { JsonValue } from '../../foundation/validate/json.ts';
import type { CanvasSharePrincipal } from '../../contracts/host/pages.ts';
import type { CloudAccount } from '../world/accounts.ts';
import { teamsOf } from '../world/teams.ts';

/** What a Bot wrote: the form that the app reads. */
export interface CanvasSource {
  title: string;
  script: string;
  style?: string;
  runtimes?: string[];
  data?: { [key: string]: JsonValue };
}

export interface CloudCanvas extends CanvasSource {
  id: string;
  createdAtMs: number;
  updatedAtMs: number;
  visibility: 'private' | 'team' | 'public';
  principals: CanvasSharePrincipal[];
  isOpenToTeam: boolean;
  isOpenToOrganization?: boolean;
  /** Changes with each change of who may see it. */
  stateToken: string;
  isDeleted?: true;
  /** Its files by name, with their paths in the account's store. */
  assets: Record<string, { path: string; contentType: string; width: number; height: number }>;
  makerId: string;
  /** What its buttons have done, by slot. */
  slots: Record<string, string>;
}

export const storeIdOf = ({ identity }: CloudAccount): string =>
  `store-${createHash('sha256').update(`pages ${identity.authId}`).digest('base64url').slice(0, 24)}`;

export const canvasesOf = (account: CloudAccount) => account.keep<CloudCanvas[]>('canvases', () => []);

export function putCanvas(
  account: CloudAccount,
  source: CanvasSource & Pick<CloudCanvas, 'makerId' | 'assets'>,
  nowMs: number,
): CloudCanvas {
  const canvas: CloudCanvas = {
    ...source,
    id: randomUUID(),
    createdAtMs: nowMs,
    updatedAtMs: nowMs,
    visibility: 'private',
    principals: [],
    isOpenToTeam: false,
    stateToken: randomUUID(),
    slots: {},
  };
  canvasesOf(account).push(canvas);
  return canvas;
}

/** Tells the owner's windows of the change. */
export function notePageChange(
  account: CloudAccount,
  canvas: CloudCanvas,
  change: { nowMs: number; isContent?: boolean; dataIds?: string[] },
): void {
  const { nowMs, isContent = false, dataIds = [] } = change;
  canvas.updatedAtMs = nowMs;
  const told = {
    storeId: storeIdOf(account),
    page: { case: 'canvasId', value: canvas.id } as const,
    title: canvas.title,
    changedAtMs: BigInt(Math.floor(nowMs)),
    contentChanged: isContent,
    dataChangedIds: dataIds,
  };
  for (const viewer of account.allAccounts())
    if (findCanvas(viewer, told.storeId, canvas.id)) viewer.changes.tell({ kind: 'page', change: told });
}

export const bundleOf = ({ script, style = '', runtimes = [] }: CanvasSource): Uint8Array =>
  gzipSync(JSON.stringify({ version: 1, script, style, runtimes }));

const sharesTeam = (one: CloudAccount, other: CloudAccount) => {
  const ids = new Set(teamsOf(one).all.map(({ id }) => id));
  return teamsOf(other).all.some(({ id }) => ids.has(id));
};

/** Whether this name on a page's list stands for the viewer. */
function standsFor(principal: CanvasSharePrincipal, viewer: CloudAccount): boolean {
  const { userId } = viewer.identity;
  const teams = teamsOf(viewer).all;
  if (principal.kind === 'user') return principal.userId === userId;
  if (principal.kind === 'team') return teams.some(({ id }) => id === principal.teamId);
  const groups = teams.flatMap((team) => team.groups ?? []);
  return groups.some(({ id, userIds }) => String(id) === principal.groupId && userIds.includes(userId));
}

/** The canvas and its owner, if the viewer may see it. */
export function findCanvas(
  viewer: CloudAccount,
  storeId: string,
  canvasId: string,
): { owner: CloudAccount; canvas: CloudCanvas } | undefined {
  const owner = viewer.allAccounts().find((account) => storeIdOf(account) === storeId);
  const canvas = owner && canvasesOf(owner).find(({ id }) => id === canvasId);
  if (!owner || !canvas) return undefined;
  const { visibility, principals, isOpenToTeam, isOpenToOrganization } = canvas;
  const isOpen =
    visibility === 'public' ||
    (visibility === 'team' &&
      sharesTeam(owner, viewer) &&
      (isOpenToTeam || isOpenToOrganization || principals.some((principal) => standsFor(principal, viewer))));
  return owner === viewer || isOpen ? { owner, canvas } : undefined;
}
