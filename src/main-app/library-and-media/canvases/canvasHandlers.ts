import { Code, ConnectError } from '@connectrpc/connect';
import type { JsonObject } from '@bufbuild/protobuf';
import { CANVAS_DELETED, type CanvasLocator } from '../../../contracts/host/pages.ts';
import type { Page } from '../../../desktop-runtime/contract/pages.ts';
import type { Clock } from '../../../foundation/clock.ts';
import { EdgeCallFailure } from '../../../foundation/edge/edgeCallFailure.ts';
import { parseJsonOrUndefined } from '../../../foundation/validate/json.ts';
import { isUnknownRecord } from '../../../foundation/validate/records.ts';
import type { HostCore } from '../../../main-core/hostCore.ts';
import { ignoreNotFound } from '../../accounts/backend/connectErrors.ts';
import { type BotClientDeps, botClient, requireField } from '../../bot-services/clients/botClient.ts';
import type { MainEdgeHandlers } from '../../hostArea.ts';
import { CanvasService } from './canvasPayloads.ts';
import {
  mapCanvasConnectorOutcome,
  parseCanvasShareAccess,
  readCanvasDataValues,
  readCanvasShareState,
  wirePrincipalOf,
  wireVisibilityOf,
} from './canvasRecords.ts';
import { type CanvasScheme, isDeletedCanvas } from './canvasScheme.ts';

export interface CanvasHandlerDeps extends BotClientDeps {
  core: Pick<HostCore, 'emitToPages'>;
  /** Opens what the user follows in this page. */
  openLink(page: Page, url: string): void;
  scheme: Pick<CanvasScheme, 'assets' | 'readPayload'>;
  readStoreId(): Promise<string>;
  clock: Clock;
}

/** A tool may take its time. */
const ACTION_TIMEOUT_MS = 60_000;

type Served =
  | 'openCanvasLink'
  | 'renameCanvas'
  | 'deleteCanvas'
  | 'readCanvasAsset'
  | 'refreshCanvasSources'
  | 'runCanvasConnectorAction'
  | 'getCanvasShare'
  | 'setCanvasVisibility'
  | 'getCanvasShareAccess'
  | 'updateCanvasShareAccess';

export function canvasHandlers(deps: CanvasHandlerDeps): Pick<MainEdgeHandlers, Served> {
  const { core, scheme, readStoreId, clock } = deps;
  const { service, callOptions } = botClient(CanvasService, deps);

  async function forCanvas<Answer>(
    locator: CanvasLocator,
    call: (ids: { storeId: string; canvasId: string }) => Promise<Answer>,
  ): Promise<Answer> {
    const { canvasId } = locator;
    const storeId = locator.kind === 'store' ? locator.storeId : await readStoreId();
    try {
      return await call({ storeId, canvasId });
    } catch (error) {
      if (!isDeletedCanvas(error)) throw error;
      throw new EdgeCallFailure({ code: CANVAS_DELETED, detail: error.rawMessage });
    }
  }

  async function shareIn(storeId: string, metadata: Parameters<typeof readCanvasShareState>[0]) {
    const share = readCanvasShareState(metadata);
    // Without an answer, this store passes for the user's own.
    const own = await readStoreId().catch(() => storeId);
    return share && { ...share, ...(own !== storeId && { isForeign: true as const }) };
  }

  return {
    async openCanvasLink({ url }, { sender }) {
      deps.openLink(sender, url);
    },
    renameCanvas: ({ locator, title }) =>
      forCanvas(locator, async (ids) => {
        const { metadata } = await service().renameCanvas({ ...ids, title }, callOptions);
        const renamed = requireField('RenameCanvas', 'title', metadata?.title);
        const page = { kind: 'canvas', canvasId: ids.canvasId } as const;
        core.emitToPages('page-title-changed', { page, title: renamed, atMs: clock.now() });
        return { canvasId: ids.canvasId, title: renamed };
      }),
    deleteCanvas: ({ locator }) =>
      forCanvas(locator, async (ids) => {
        await ignoreNotFound(service().deleteCanvas(ids, callOptions));
        const deleted = { kind: 'store', ...ids } as const;
        core.emitToPages('canvas-deleted', deleted);
        return deleted;
      }),
    readCanvasAsset: ({ locator, name, groupChatId }) =>
      forCanvas(locator, () => scheme.assets.read(locator, name, groupChatId)),
    refreshCanvasSources: ({ locator, sourceIds, now, areNew = false }) =>
      forCanvas(locator, async (ids) => {
        if (!areNew) await service().refreshCanvasSources({ ...ids, sourceIds, now }, callOptions);
        const { dataJson } = await scheme.readPayload(locator, AbortSignal.timeout(ACTION_TIMEOUT_MS));
        const data = parseJsonOrUndefined(new TextDecoder().decode(dataJson));
        const values = readCanvasDataValues(isUnknownRecord(data) ? data.sources : undefined) ?? {};
        return Object.fromEntries(Object.entries(values).filter(([id]) => sourceIds.includes(id)));
      }),
    runCanvasConnectorAction: ({ locator, slot, value, agentId = '', ...action }) =>
      forCanvas(locator, async (ids) => {
        const request = {
          ...ids,
          connector: action.connector,
          tool: action.tool,
          args: action.arguments as JsonObject,
          slotId: slot,
          slotValueJson: JSON.stringify(value),
          agentId,
          pressId: action.pressId,
        };
        try {
          const options = { timeoutMs: ACTION_TIMEOUT_MS };
          return mapCanvasConnectorOutcome(
            (await service().runCanvasConnectorAction(request, options)).outcome,
          );
        } catch (error) {
          // The call may have gone through all the same.
          const isUnclear =
            error instanceof ConnectError &&
            [Code.DeadlineExceeded, Code.Unavailable, Code.Unknown, Code.Internal].includes(error.code);
          if (isUnclear) return 'unconfirmed';
          throw error;
        }
      }),

    getCanvasShare: ({ locator }) =>
      forCanvas(locator, async (ids) =>
        shareIn(ids.storeId, (await service().getCanvasMetadata(ids, callOptions)).metadata),
      ),
    setCanvasVisibility: ({ locator, visibility, openToTeam }) =>
      forCanvas(locator, async (ids) => {
        const request = { ...ids, visibility: wireVisibilityOf(visibility), openToTeam };
        return shareIn(ids.storeId, (await service().setCanvasVisibility(request, callOptions)).metadata);
      }),
    getCanvasShareAccess: ({ locator }) =>
      forCanvas(locator, async (ids) => {
        const { state } = await service().getCanvasShareAccess(ids, callOptions);
        return { kind: 'ready', access: parseCanvasShareAccess(state) };
      }),
    updateCanvasShareAccess: ({ locator, principals, ...update }) =>
      forCanvas(locator, async (ids) => {
        const request = { ...ids, ...update, principals: principals.map(wirePrincipalOf) };
        try {
          const { state } = await service().updateCanvasShareAccess(request, callOptions);
          return { kind: 'updated', access: parseCanvasShareAccess(state) };
        } catch (error) {
          if (!(error instanceof ConnectError)) throw error;
          if (error.code === Code.Unimplemented || error.code === Code.Unavailable)
            return { kind: 'unavailable' };
          // Somebody else was faster: the page shows what they made of it.
          if (error.code !== Code.Aborted && error.code !== Code.FailedPrecondition) throw error;
          const { state } = await service().getCanvasShareAccess(ids, callOptions);
          return { kind: 'changed', access: parseCanvasShareAccess(state) };
        }
      }),
  };
}
