import { Code, ConnectError } from '@connectrpc/connect';
import {
  type CanvasAddress,
  parseCanvasUrl,
  TAMB_CANVAS_SCHEME,
} from '../../../contracts/host/canvasAddress.ts';
import type { CanvasLocator } from '../../../contracts/host/pages.ts';
import type { Schemes } from '../../../desktop-runtime/contract/schemes.ts';
import { isBackendUnreachable } from '../../../foundation/errors/backendUnreachable.ts';
import {
  reportDesktopEdgeFailure,
  reportDesktopEdgeFailureClass,
} from '../../../foundation/errors/edgeFailures.ts';
import { onAbort } from '../../../foundation/timing/abort.ts';
import { type CanvasAssetDeps, type CanvasAssets, createCanvasAssets } from './canvasAssets.ts';
import type { CanvasPayload, CanvasPayloadReader } from './canvasPayloads.ts';
import { readCanvasAssetMetadata } from './canvasRecords.ts';
import { decodeCanvasBundle } from './document/canvasBundle.ts';
import type { CanvasTypeface } from './document/canvasStyles.ts';
import {
  canvasFailureResponse,
  canvasResponse,
  composeCanvasDocument,
} from './document/composeCanvasDocument.ts';
import { type CanvasFrameContent, createCanvasFrameCache } from './frameCache.ts';
import { createSharedRead, type SharedRead } from './sharedRead.ts';

const AREA = 'canvas-frame';
const GONE = 410;

export interface CanvasSchemeDeps extends Omit<CanvasAssetDeps, 'list'> {
  schemes: Pick<Schemes, 'serve'>;
  readPayload: CanvasPayloadReader;
  /** The gates are asked anew for every frame. */
  isEnabled(): boolean;
  hasRuntimes(): boolean;
  /** Whether buttons of pages may run routines, and tools of connectors. */
  mayRunRoutines(): boolean;
  mayRunConnectorTools(): boolean;
  readTypeface(): Promise<CanvasTypeface | undefined>;
}

export interface CanvasScheme {
  assets: CanvasAssets;
  /** Always asks the backend. */
  readPayload: CanvasPayloadReader;
  /** Shows nothing any more of the account that has left. */
  clear(): void;
}

type FrameRead =
  | { kind: 'ready'; content: CanvasFrameContent }
  | { kind: 'canceled' }
  | { kind: 'failed'; status: number; reason: 'deleted' | 'unavailable'; isAway: boolean };

const failed = (status: number, reason: 'deleted' | 'unavailable', isAway = false): FrameRead => ({
  kind: 'failed',
  status,
  reason,
  isAway,
});

/** The backend says that a canvas which was there before is gone. */
export const isDeletedCanvas = (error: unknown): error is ConnectError =>
  error instanceof ConnectError && error.code === Code.NotFound && /\bdeleted\b/i.test(error.rawMessage);

async function readCanvasFrame(
  readPayload: CanvasPayloadReader,
  noteAssets: CanvasAssets['note'],
  { locator, groupChatId }: Pick<CanvasAddress, 'locator' | 'groupChatId'>,
  signal: AbortSignal,
  leg: 'read' | 'refresh',
): Promise<FrameRead> {
  let payload: CanvasPayload;
  try {
    payload = await readPayload(locator, signal, groupChatId);
  } catch (error) {
    if (signal.aborted || (error instanceof ConnectError && error.code === Code.Canceled))
      return { kind: 'canceled' };
    if (isDeletedCanvas(error)) return failed(GONE, 'deleted');
    reportDesktopEdgeFailure(AREA, leg, error);
    return failed(404, 'unavailable', isBackendUnreachable(error));
  }
  const bundle = await decodeCanvasBundle(payload.renderBundleGzip);
  if (!bundle.isDecoded) {
    reportDesktopEdgeFailureClass(AREA, 'parse', bundle.errorClass);
    return failed(422, 'unavailable');
  }
  try {
    const dataJsonText = new TextDecoder('utf-8', { fatal: true }).decode(payload.dataJson) || '{}';
    JSON.parse(dataJsonText);
    noteAssets(locator, groupChatId, payload.assets);
    const assets = readCanvasAssetMetadata(payload.assets);
    return { kind: 'ready', content: { bundleJsonText: bundle.bundleJsonText, dataJsonText, assets } };
  } catch (error) {
    reportDesktopEdgeFailure(AREA, 'parse', error);
    return failed(422, 'unavailable');
  }
}

/** Several frames often ask for the same canvas at once. One that wants a newer state mustn't get what was asked before. */
function sharePayloads(read: CanvasPayloadReader) {
  const reads = new Map<string, SharedRead<CanvasPayload>>();
  const readerOf =
    (revision?: string): CanvasPayloadReader =>
    (locator, signal, groupChatId) => {
      const key = JSON.stringify([locator, groupChatId, revision]);
      const known = reads.get(key);
      if (known) return known.join(signal);
      const forget = () => {
        if (reads.get(key) === shared) reads.delete(key);
      };
      const shared = createSharedRead((until) => {
        onAbort(until, forget);
        return read(locator, until, groupChatId).finally(forget);
      });
      reads.set(key, shared);
      return shared.join(signal);
    };
  return { readerOf, clear: () => reads.clear() };
}

/** Answers the frames in which pages show canvases. */
export function registerCanvasProtocol(deps: CanvasSchemeDeps): CanvasScheme {
  const payloads = sharePayloads(deps.readPayload);
  const frames = createCanvasFrameCache((error) => reportDesktopEdgeFailure(AREA, 'refresh', error));
  const list = async (locator: CanvasLocator, groupChatId: string | undefined) => {
    try {
      const { assets: listed } = await payloads.readerOf()(locator, AbortSignal.timeout(60_000), groupChatId);
      assets.note(locator, groupChatId, listed);
      return listed;
    } catch (error) {
      reportDesktopEdgeFailure(AREA, 'asset-read', error);
      throw error;
    }
  };
  const assets: CanvasAssets = createCanvasAssets({ ...deps, list });

  const show = async (address: CanvasAddress, content: CanvasFrameContent) =>
    canvasResponse(
      composeCanvasDocument({
        ...content,
        address,
        typeface: await deps.readTypeface(),
        hasRuntimes: deps.hasRuntimes(),
        mayRunRoutines: deps.mayRunRoutines(),
        mayRunConnectorTools: deps.mayRunConnectorTools(),
      }),
    );

  deps.schemes.serve(TAMB_CANVAS_SCHEME, async ({ url, signal }) => {
    const refuse = (status: number) => new Response(null, { status });
    if (!deps.isEnabled()) return refuse(404);
    const address = parseCanvasUrl(url);
    if (!address) return refuse(400);
    const { locator, groupChatId, revision, theme } = address;
    const read = (until: AbortSignal, leg: 'read' | 'refresh') =>
      readCanvasFrame(payloads.readerOf(revision), assets.note, address, until, leg);

    const key = JSON.stringify([locator, groupChatId]);
    const { cached, earlier, keep } = frames.lookup(key, revision, async (until) => {
      const found = await read(until, 'refresh');
      if (found.kind === 'ready') return found;
      return { kind: found.kind === 'failed' && !found.isAway ? 'gone' : 'away' };
    });
    if (cached) return show(address, cached);

    const found = await read(signal, 'read');
    if (found.kind === 'canceled') return refuse(499);
    if (found.kind === 'ready') {
      keep(found.content);
      return show(address, found.content);
    }
    if (found.isAway && earlier) return show(address, earlier);
    return canvasFailureResponse(theme, found.status, found.reason);
  });

  return {
    assets,
    readPayload: deps.readPayload,
    clear() {
      payloads.clear();
      frames.clear();
      assets.clear();
    },
  };
}
