import type { CanvasLocator } from '../../../contracts/host/pages.ts';
import type { Clock } from '../../../foundation/clock.ts';
import { isBackendUnreachable } from '../../../foundation/errors/backendUnreachable.ts';
import { reportDesktopEdgeFailure } from '../../../foundation/errors/edgeFailures.ts';
import { createRetryPolicy, RetryExhaustedError } from '../../../foundation/timing/retry.ts';
import { AttachmentsMethods } from '../../../proto/duzaziru/v1/attachments_pb.js';
import { CanvasesMethods } from '../../../proto/duzaziru/v1/canvases_pb.js';
import { serviceOf } from '../../../proto/serviceOf.ts';
import { type BotClientDeps, botClient } from '../../bot-services/clients/botClient.ts';
import { isHidden } from '../isHidden.ts';
import { type CanvasAssetRecord, toCanvasAssets } from './canvasRecords.ts';

export const CanvasService = serviceOf('duzaziru.v1.DashboardService', CanvasesMethods);
const GroupChatService = serviceOf('duzaziru.v1.OrvoBotService', AttachmentsMethods);

export interface CanvasPayload {
  renderBundleGzip: Uint8Array;
  /** Empty when the canvas has no data. */
  dataJson: Uint8Array;
  assets: CanvasAssetRecord[];
}

export type CanvasPayloadReader = (
  locator: CanvasLocator,
  signal: AbortSignal,
  groupChatId?: string,
) => Promise<CanvasPayload>;

export interface CanvasPayloadDeps extends BotClientDeps {
  /** The user's own store. */
  readStoreId(signal?: AbortSignal): Promise<string>;
  clock: Clock;
}

const ATTEMPT_TIMEOUT_MS = 15_000;

export function createCanvasPayloadReader(deps: CanvasPayloadDeps): CanvasPayloadReader {
  const canvases = botClient(CanvasService, deps, ATTEMPT_TIMEOUT_MS);
  const groupChats = botClient(GroupChatService, deps, ATTEMPT_TIMEOUT_MS);
  const readings = createRetryPolicy({
    name: 'canvas-payload',
    maxAttempts: 2,
    initialDelayMs: 400,
    maxDelayMs: 400,
    clock: deps.clock,
    shouldRetry(error) {
      if (!isBackendUnreachable(error)) return false;
      reportDesktopEdgeFailure('canvas-frame', 'read-again', error);
      return true;
    },
  });

  async function readFromStore(
    storeId: string,
    canvasId: string,
    signal: AbortSignal,
  ): Promise<CanvasPayload> {
    const read = () =>
      canvases.service().getCanvasPayload({ storeId, canvasId }, { ...canvases.callOptions, signal });
    const payload = await readings.runWithRetry(read, signal).catch((error: unknown) => {
      throw error instanceof RetryExhaustedError ? error.cause : error;
    });
    const { metadata, renderBundleGzip, dataJson = new Uint8Array(), assets } = payload;
    if (metadata?.storeId !== storeId || metadata.canvasId !== canvasId)
      throw new Error('Canvas payload returned an invalid identity.');
    return { renderBundleGzip, dataJson, assets: toCanvasAssets(assets) };
  }

  return async (locator, signal, groupChatId) => {
    const { canvasId } = locator;
    if (locator.kind === 'active-user-store')
      return readFromStore(await deps.readStoreId(signal), canvasId, signal);
    const { storeId } = locator;
    try {
      return await readFromStore(storeId, canvasId, signal);
    } catch (failure) {
      // What the store hides, a group chat may show.
      if (groupChatId === undefined || !isHidden(failure)) throw failure;
      const ids = { groupChatId, storeId, canvasId };
      const options = { ...groupChats.callOptions, signal };
      const payload = await groupChats
        .service()
        .readOrvoBotGroupChatCanvas(ids, options)
        .catch((error: unknown) => {
          throw isHidden(error) ? failure : error;
        });
      const { renderBundleGzip, dataJson = new Uint8Array(), assets } = payload;
      return { renderBundleGzip, dataJson, assets: toCanvasAssets(assets) };
    }
  };
}
