import { createContext, useContext } from 'react';
import type {
  AttachmentBytes,
  AttachmentBytesAnswer,
  AttachmentMedia,
  AttachmentText,
} from '../../contracts/host/attachments.ts';
import type { ImageRendition } from '../../contracts/host/imageRendition.ts';
import type { CellView } from '../../foundation/resources/cell.ts';
import { ClientError } from '../../foundation/resources/clientFailure.ts';
import { viewOf } from '../../foundation/resources/viewOf.ts';
import type { Client } from '../client/client.ts';
import type { BridgeCallOptions } from '../client/transport/bridgeFailures.ts';
import { useClient } from '../client/useClient.tsx';
import { captureError } from '../platform/errorReports.ts';
import { useStore } from '../platform/stores/useStoreSelector.ts';

/** Gives access to one account's files. Caches belong to it, so another account starts without any. */
export interface MediaAccess {
  resolveMedia(
    request: { source: string; inline?: boolean; rendition?: ImageRendition },
    options?: BridgeCallOptions,
  ): Promise<AttachmentMedia | null>;
  readText(
    file: { path: string; agentId?: string },
    options?: BridgeCallOptions,
  ): Promise<AttachmentText | null>;
  readBytes(
    file: { path: string; maxBytes?: number; agentId?: string; knownSize?: number },
    options?: BridgeCallOptions,
  ): Promise<AttachmentBytes | null>;
  /** Returns where a frame can load an HTML file as a page. */
  stageHtml(
    file: { path: string; agentId?: string },
    options?: BridgeCallOptions,
  ): Promise<{ frameUrl: string }>;
  boxComingUp: CellView<boolean>;
}

export function createMediaAccess(client: Client, inRoom: boolean): MediaAccess {
  const { desktop, boxHostPhase } = client;
  const viewSlot = client.accountSlot.get();
  return {
    resolveMedia: (request, options) =>
      desktop.resolveAttachmentMedia({ ...request, ...(inRoom && { inRoom }), viewSlot }, options),
    readText: (file, options) => desktop.readAttachmentText({ ...file, viewSlot }, options),
    async readBytes(file, options) {
      const answer = await desktop.readAttachmentBytes({ ...file, viewSlot }, options);
      return answer?.kind === 'address' ? loadBytes(answer) : answer;
    },
    stageHtml: (file, options) => desktop.stageHtmlPreview({ ...file, viewSlot }, options),
    boxComingUp: viewOf(boxHostPhase.comingUp, ({ isComingUp }) => isComingUp),
  };
}

/** Null when the file has changed meanwhile. */
async function loadBytes({ src, ...file }: Extract<AttachmentBytesAnswer, { kind: 'address' }>) {
  const { ok, status, body } = await fetch(src);
  if (!ok || !body) throw new Error(`reading a file failed with status ${status}`);
  // Piece by piece, since taking all of it at once would hold up the page.
  const bytes = new Uint8Array(file.size);
  let length = 0;
  for await (const part of body) {
    if (length + part.length > file.size) return null;
    bytes.set(part, length);
    length += part.length;
  }
  return length === file.size ? ({ ...file, kind: 'bytes', bytes } as const) : null;
}

/** True in a chat with other people, where files may be theirs. */
export const InRoomContext = createContext(false);

const accesses = new WeakMap<Client, { slot: string | null; own: MediaAccess; inRoom: MediaAccess }>();

export function useMediaAccess(): MediaAccess {
  const client = useClient();
  const inRoom = useContext(InRoomContext);
  useStore(client.accountSlot);
  const slot = client.accountSlot.get();
  let known = accesses.get(client);
  if (!known || known.slot !== slot) {
    known = { slot, own: createMediaAccess(client, false), inRoom: createMediaAccess(client, true) };
    accesses.set(client, known);
  }
  return inRoom ? known.inRoom : known.own;
}

/** Makes a value once for each access. */
export function perAccess<T extends object>(make: (access: MediaAccess) => T): (access: MediaAccess) => T {
  const made = new WeakMap<MediaAccess, T>();
  return (access) => {
    const value = made.get(access) ?? make(access);
    made.set(access, value);
    return value;
  };
}

/** It is normal that the host refuses a file. Any other failure is reported. */
export function noteMediaFailure(error: unknown): { isRefused: boolean } {
  const isRefused = error instanceof ClientError;
  if (!isRefused) captureError(error, { area: 'media' });
  return { isRefused };
}
