import {
  getTambBackendClientHeaders,
  type BackendEnvironment,
} from '../../../foundation/model/addresses/clientEnvironment.ts';
import { backendHeaders } from '../../../contracts/host/backendWire.ts';
import { machineChecksumOf } from '../../../contracts/host/machineChecksum.ts';
import type { BackendAuthMode } from './authResolution.ts';

export interface RequestIdentity {
  backend: BackendEnvironment;
  auth: BackendAuthMode;
  /** Empty while it isn't known. */
  machineId: string;
  /** "true" asks the backend to keep nothing of the request. */
  ghostMode: string;
}

/** What every request to the backend says of its sender, including requests that aren't service calls. */
export const backendRequestHeaders = ({ backend, auth, machineId, ghostMode }: RequestIdentity) => ({
  ...getTambBackendClientHeaders(backend),
  ...(auth.mode === 'required' && { authorization: `Bearer ${auth.accessToken}` }),
  ...(auth.mode === 'required' && auth.teamId !== undefined && { [backendHeaders.teamId]: `${auth.teamId}` }),
  ...(machineId && { [backendHeaders.checksum]: machineChecksumOf(machineId) }),
  [backendHeaders.ghostMode]: ghostMode,
});

/** Names and versions come from people and systems, and a header takes plain characters only. */
export const encodeHeaderValues = (headers: Readonly<Record<string, string>>): Record<string, string> =>
  Object.fromEntries(
    Object.entries(headers).map(([name, value]) => [
      name,
      value.toWellFormed().replaceAll(/[^\x20-\x7e]/gu, (character) => encodeURIComponent(character)),
    ]),
  );
