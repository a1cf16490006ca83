import type { CanvasDataValue } from '../../../contracts/host/library.ts';
import type {
  CanvasConnectorOutcome,
  CanvasShare,
  CanvasShareAccess,
  CanvasSharePrincipal,
  CanvasVisibility,
} from '../../../contracts/host/pages.ts';
import type { CanvasAssetFacts } from '../../../foundation/frames/canvasFrame.ts';
import { isJsonValue } from '../../../foundation/validate/json.ts';
import { isPlainRecord } from '../../../foundation/validate/records.ts';
import { withoutAbsent } from '../../../foundation/withoutAbsent.ts';
import {
  CanvasConnectorActionOutcome as WireOutcome,
  type CanvasPayloadAssetUrl,
  type CanvasShareAccessState,
  type CanvasSharePrincipal as WirePrincipal,
  CanvasVisibility as WireVisibility,
  type CloudCanvasMetadata,
} from '../../../proto/duzaziru/v1/canvases_pb.js';

// The backend's words about canvases, as the rest of the app knows them.

export interface CanvasAssetRecord {
  name: string;
  /** Signed, so that nobody needs to sign in there. */
  url: string;
  contentType: string;
  sizeBytes: number;
  expiresAtMs: number;
  width?: number;
  height?: number;
  placeholder?: string;
  etag?: string;
}

export const toCanvasAssets = (
  assets: readonly Omit<CanvasPayloadAssetUrl, `$${string}`>[],
): CanvasAssetRecord[] =>
  assets.map(({ name, url, contentType, sizeBytes, expiresAtMs, width, height, placeholder, etag }) => ({
    name,
    url,
    contentType,
    sizeBytes: Number(sizeBytes),
    expiresAtMs: Number(expiresAtMs),
    ...(width > 0 && height > 0 && { width, height }),
    ...(placeholder && { placeholder }),
    ...(etag && { etag }),
  }));

const ASSET_NAME = /^[^\p{Cc}/\\]{1,255}$/u;
const MOST_PIXELS = 100_000;
const MOST_PLACEHOLDER_CHARACTERS = 8192;

/** What a canvas may know of its files before it asks for them. */
export function readCanvasAssetMetadata(
  assets: readonly CanvasAssetRecord[],
): Record<string, CanvasAssetFacts> {
  const facts = assets.flatMap(({ name, width, height, placeholder, etag: version }) => {
    if (!ASSET_NAME.test(name)) return [];
    const hasSize = width !== undefined && height !== undefined && Math.max(width, height) <= MOST_PIXELS;
    const isDrawn =
      placeholder?.startsWith('data:image/') && placeholder.length <= MOST_PLACEHOLDER_CHARACTERS;
    return [
      [
        name,
        { ...(hasSize && { width, height, ...(isDrawn && { placeholder }) }), ...(version && { version }) },
      ],
    ];
  });
  return Object.fromEntries(facts) as Record<string, CanvasAssetFacts>;
}

const SOURCE_ID = /^[\w.:-]{1,128}$/;
const isTextOrAbsent = (value: unknown) => value === undefined || typeof value === 'string';

const isDataValue = (value: unknown): value is CanvasDataValue =>
  isPlainRecord(value) &&
  isJsonValue(value.value) &&
  typeof value.asOf === 'string' &&
  typeof value.fresh === 'boolean' &&
  isTextOrAbsent(value.shape) &&
  isTextOrAbsent(value.error);

/** All or nothing: undefined when one of them is odd. */
export function readCanvasDataValues(data: unknown): Record<string, CanvasDataValue> | undefined {
  if (!isPlainRecord(data)) return undefined;
  const entries = Object.entries(data);
  return entries.every(([id, value]) => SOURCE_ID.test(id) && isDataValue(value))
    ? (Object.fromEntries(entries) as Record<string, CanvasDataValue>)
    : undefined;
}

const visibilities: ReadonlyMap<WireVisibility | undefined, CanvasVisibility> = new Map([
  [WireVisibility.PRIVATE, 'private'],
  [WireVisibility.TEAM, 'team-view'],
  [WireVisibility.PUBLIC, 'public'],
]);

export const wireVisibilityOf = (visibility: CanvasVisibility): WireVisibility =>
  [...visibilities].find(([, known]) => known === visibility)![0]!;

const isPageUrl = (url: string) => URL.parse(url)?.protocol === 'https:';

/** Null for a canvas that isn't the user's to share. */
export function readCanvasShareState(metadata: CloudCanvasMetadata | undefined): CanvasShare | null {
  const visibility = visibilities.get(metadata?.visibility);
  if (!metadata || !visibility || metadata.canShareToTeam === undefined) return null;
  const { pageUrl = '', title } = metadata;
  return {
    visibility,
    canShareToTeam: metadata.canShareToTeam,
    canSharePublic: metadata.canSharePublic === true,
    pageUrl: isPageUrl(pageUrl) ? pageUrl : null,
    ...(metadata.teamShareBlockedByAdmin && { teamShareBlockedByAdmin: true }),
    ...(metadata.publicShareWithheldForEnterprise && { publicShareWithheldForEnterprise: true }),
    ...(metadata.teamShareRequiresAccessList && { teamShareRequiresAccessList: true }),
    ...(title && { title }),
    ...(metadata.canRenamePage && { canRename: true }),
  };
}

function principalOf({ principal }: WirePrincipal): CanvasSharePrincipal {
  switch (principal.case) {
    case 'userId':
      return { kind: 'user', userId: principal.value };
    case 'groupId':
      // It may have more digits than a number keeps.
      return { kind: 'group', groupId: String(principal.value) };
    case 'teamId':
      return { kind: 'team', teamId: principal.value };
    default:
      throw new Error('Canvas share access held an empty principal.');
  }
}

export function wirePrincipalOf(principal: CanvasSharePrincipal) {
  switch (principal.kind) {
    case 'user':
      return { principal: { case: 'userId' as const, value: principal.userId } };
    case 'group':
      return { principal: { case: 'groupId' as const, value: BigInt(principal.groupId) } };
    case 'team':
      return { principal: { case: 'teamId' as const, value: principal.teamId } };
  }
}

export function parseCanvasShareAccess(state: CanvasShareAccessState | undefined): CanvasShareAccess {
  if (!state) throw new Error('Canvas share access arrived without a state.');
  const { organizationAudience: audience, owningTeamId } = state;
  return {
    principals: state.principals.map(principalOf),
    openToTeam: state.openToTeam,
    ...(state.openToOrganization && { openToOrganization: true }),
    expectedStateToken: state.expectedStateToken,
    owningTeamId: owningTeamId > 0 ? owningTeamId : null,
    ...withoutAbsent({
      organizationAudience: audience && {
        label: audience.label,
        teams: audience.teams.map(({ teamId, name }) => ({ teamId, name })),
      },
    }),
  };
}

const outcomes: Readonly<Record<WireOutcome, CanvasConnectorOutcome>> = {
  [WireOutcome.UNSPECIFIED]: 'failed',
  [WireOutcome.DONE]: 'done',
  [WireOutcome.SENT_NOT_RECORDED]: 'sent_not_recorded',
  [WireOutcome.NOT_CONNECTED]: 'not_connected',
  [WireOutcome.REFUSED]: 'refused',
  [WireOutcome.UNCONFIRMED]: 'unconfirmed',
  [WireOutcome.FAILED]: 'failed',
};
export const mapCanvasConnectorOutcome = (outcome: WireOutcome): CanvasConnectorOutcome =>
  outcomes[outcome] ?? 'failed';
