import { randomUUID } from 'node:crypto';
import { Code, ConnectError, type HandlerContext } from '@connectrpc/connect';
import { canvasLinkOf } from '../../foundation/model/links/canvasLinks.ts';
import { AttachmentsMethods } from '../../proto/duzaziru/v1/attachments_pb.js';
import {
  CanvasConnectorActionOutcome as Outcome,
  CanvasesMethods,
  type CanvasSharePrincipal,
  CanvasVisibility as Visibility,
} from '../../proto/duzaziru/v1/canvases_pb.js';
import { backendMethods, callerOf } from '../backend/methods.ts';
import { documentsOf } from '../documents/documents.ts';
import type { CloudParts } from '../parts.ts';
import type { CloudAccount } from '../world/accounts.ts';
import { teamsOf } from '../world/teams.ts';
import { bundleOf, canvasesOf, type CloudCanvas, findCanvas, notePageChange, storeIdOf } from './canvases.ts';
import { pageOf } from './pageOf.ts';

interface Ids {
  storeId: string;
  canvasId: string;
}

const VISIBILITY = { private: Visibility.PRIVATE, team: Visibility.TEAM, public: Visibility.PUBLIC };

function metadataOf(viewer: CloudAccount, owner: CloudAccount, canvas: CloudCanvas) {
  const storeId = storeIdOf(owner);
  const isOwn = viewer === owner;
  const isShared = canvas.visibility !== 'private';
  return {
    storeId,
    canvasId: canvas.id,
    title: canvas.title,
    createdAt: new Date(canvas.createdAtMs).toISOString(),
    updatedAt: new Date(canvas.updatedAtMs).toISOString(),
    visibility: VISIBILITY[canvas.visibility],
    ...(isOwn && {
      canShareToTeam: teamsOf(owner).all.length > 0,
      canSharePublic: true,
      canRenamePage: true,
    }),
    ...(isShared && { pageUrl: canvasLinkOf(storeId, canvas.id) }),
    orvoBotContributorAgentIds: [canvas.makerId],
  };
}

const wirePrincipal = (principal: CloudCanvas['principals'][number]) => {
  if (principal.kind === 'user') return { principal: { case: 'userId' as const, value: principal.userId } };
  if (principal.kind === 'team') return { principal: { case: 'teamId' as const, value: principal.teamId } };
  return { principal: { case: 'groupId' as const, value: BigInt(principal.groupId) } };
};

function principalOf({ principal }: CanvasSharePrincipal): CloudCanvas['principals'][number] {
  if (principal.case === 'userId') return { kind: 'user', userId: principal.value };
  if (principal.case === 'teamId') return { kind: 'team', teamId: principal.value };
  if (principal.case === 'groupId') return { kind: 'group', groupId: String(principal.value) };
  throw new ConnectError('A principal is empty.', Code.InvalidArgument);
}

function accessOf(owner: CloudAccount, canvas: CloudCanvas) {
  const [team] = teamsOf(owner).all;
  return {
    principals: canvas.principals.map(wirePrincipal),
    openToTeam: canvas.isOpenToTeam,
    openToOrganization: canvas.isOpenToOrganization === true,
    expectedStateToken: canvas.stateToken,
    owningTeamId: team?.id ?? 0,
    ...(team?.organization && {
      organizationAudience: {
        label: team.organization.name,
        teams: team.organization.teams.map(({ id: teamId, name }) => ({ teamId, name })),
      },
    }),
  };
}

export function canvasMethods({ clock, objectStore }: CloudParts) {
  const seen = (context: HandlerContext, { storeId, canvasId }: Ids) => {
    const viewer = callerOf(context);
    const found = findCanvas(viewer, storeId, canvasId);
    if (!found) throw new ConnectError('There is no such page.', Code.NotFound);
    if (found.canvas.isDeleted) throw new ConnectError('This page was deleted.', Code.NotFound);
    return { viewer, ...found };
  };
  const owned = (context: HandlerContext, ids: Ids) => {
    const found = seen(context, ids);
    if (found.viewer !== found.owner) throw new ConnectError('This page isn’t yours.', Code.PermissionDenied);
    return found;
  };
  const payloadOf = (owner: CloudAccount, canvas: CloudCanvas) => ({
    renderBundleGzip: bundleOf(canvas),
    ...((canvas.data || Object.keys(canvas.slots).length > 0) && {
      dataJson: new TextEncoder().encode(JSON.stringify({ ...canvas.data, slots: canvas.slots })),
    }),
    assets: Object.entries(canvas.assets).map(([name, { path, ...facts }]) => ({
      name,
      ...facts,
      ...objectStore.signRead(owner, path),
      sizeBytes: BigInt(owner.files.find(path, 'store')?.sizeBytes ?? 0),
    })),
  });

  return [
    backendMethods('DashboardService', CanvasesMethods, {
      listUserCanvases(request, context) {
        const account = callerOf(context);
        const shown = canvasesOf(account).filter(({ isDeleted }) => !isDeleted);
        const { page, nextPageToken } = pageOf(shown, request);
        // A user gets a store with their first page.
        const hasStore = canvasesOf(account).length + documentsOf(account).length > 0;
        return {
          canvases: page.map((canvas) => metadataOf(account, account, canvas)),
          ...(hasStore && { storeId: storeIdOf(account) }),
          nextPageToken,
        };
      },
      getCanvasPayload(ids, context) {
        const { viewer, owner, canvas } = seen(context, ids);
        return { ...payloadOf(owner, canvas), metadata: metadataOf(viewer, owner, canvas) };
      },
      getCanvasMetadata(ids, context) {
        const { viewer, owner, canvas } = seen(context, ids);
        return { metadata: metadataOf(viewer, owner, canvas) };
      },
      renameCanvas({ title, ...ids }, context) {
        const { owner, canvas } = owned(context, ids);
        if (title.trim() === '') throw new ConnectError('A page needs a title.', Code.InvalidArgument);
        canvas.title = title.trim();
        notePageChange(owner, canvas, { nowMs: clock.now() });
        return { metadata: metadataOf(owner, owner, canvas) };
      },
      deleteCanvas(ids, context) {
        owned(context, ids).canvas.isDeleted = true;
        return {};
      },
      refreshCanvasSources({ sourceIds, ...ids }, context) {
        const { owner, canvas } = seen(context, ids);
        const sources = canvas.data?.sources as Record<string, Record<string, unknown>> | undefined;
        for (const id of sourceIds) {
          const source = sources?.[id];
          if (source) Object.assign(source, { asOf: new Date(clock.now()).toISOString(), fresh: true });
        }
        notePageChange(owner, canvas, { nowMs: clock.now(), dataIds: sourceIds });
        return {};
      },
      runCanvasConnectorAction({ tool, slotId, slotValueJson, ...ids }, context) {
        const { owner, canvas } = owned(context, ids);
        const outcome = Outcome[tool.toUpperCase() as keyof typeof Outcome] ?? Outcome.DONE;
        if (outcome === Outcome.DONE) {
          canvas.slots[slotId] = slotValueJson;
          // Most calls leave nothing to show, and reloading the page would lose what its reader has done there.
          if (slotValueJson !== 'null')
            notePageChange(owner, canvas, { nowMs: clock.now(), isContent: true });
        }
        return { outcome };
      },
      setCanvasVisibility({ visibility, openToTeam, ...ids }, context) {
        const { owner, canvas } = owned(context, ids);
        const known = Object.entries(VISIBILITY).find(([, wire]) => wire === visibility);
        if (!known) throw new ConnectError('There is no such visibility.', Code.InvalidArgument);
        canvas.visibility = known[0] as CloudCanvas['visibility'];
        if (openToTeam !== undefined) canvas.isOpenToTeam = openToTeam;
        canvas.stateToken = randomUUID();
        return { metadata: metadataOf(owner, owner, canvas) };
      },
      getCanvasShareAccess(ids, context) {
        const { owner, canvas } = owned(context, ids);
        return { state: accessOf(owner, canvas) };
      },
      updateCanvasShareAccess({ principals, expectedStateToken, ...request }, context) {
        const { owner, canvas } = owned(context, request);
        if (expectedStateToken !== canvas.stateToken)
          throw new ConnectError('Somebody else has changed who may see this page.', Code.Aborted);
        const { openToTeam, openToOrganization } = request;
        canvas.principals = principals.map(principalOf);
        if (openToTeam !== undefined) canvas.isOpenToTeam = openToTeam;
        if (openToOrganization !== undefined) canvas.isOpenToOrganization = openToOrganization;
        canvas.stateToken = randomUUID();
        return { state: accessOf(owner, canvas) };
      },
    }),
    backendMethods('OrvoBotService', AttachmentsMethods, {
      readOrvoBotGroupChatCanvas({ groupChatId, ...ids }, context) {
        const viewer = callerOf(context);
        // Everybody in the chat may see what was shown there.
        const owner = viewer.allAccounts().find((account) => storeIdOf(account) === ids.storeId);
        const canvas = owner && canvasesOf(owner).find(({ id }) => id === ids.canvasId);
        if (!owner || !canvas || canvas.isDeleted || !viewer.bots.find(groupChatId)?.memberIds)
          throw new ConnectError('There is no such page.', Code.NotFound);
        return payloadOf(owner, canvas);
      },
    }),
  ];
}
