import { parseLocalExecDaemonCredential, userComputersOf } from '../../contracts/daemon/credentialRecord.ts';
import { parseDaemonGatewayConnection } from '../../contracts/daemon/gatewayConnection.ts';
import { readSealedFile, sealStateFile } from '../../contracts/daemon/sealedFiles.ts';
import type { LocalExecStatePaths } from '../../contracts/daemon/stateFiles.ts';
import type { Clock } from '../../foundation/clock.ts';
import { writeFileAtomicSync } from '../../foundation/durable/atomicWrite.ts';
import type { Channel } from '../provider/backendLine.ts';
import { exchangeDaemonCredential } from './credentialExchange.ts';

export interface CredentialFilesDeps {
  paths: LocalExecStatePaths;
  fileKeyBase64: string | null;
  clientHeaders: Record<string, string>;
  sendsTenantBearer: boolean;
  isStopping(): boolean;
  clock: Clock;
  log(line: string): void;
}

/** What the supervisor has left for the daemon. It is read anew for each use. */
export function openCredentialFiles(deps: CredentialFilesDeps) {
  const { paths, fileKeyBase64: key, clientHeaders } = deps;
  const readRecord = () => parseLocalExecDaemonCredential(readSealedFile(paths.credentialPath, key));
  const readConnection = () => parseDaemonGatewayConnection(readSealedFile(paths.connectionPath, key));

  /** The user's own token goes to the backend that it is for, and to no other. */
  const bearerFor = (baseUrl: string) => {
    const record = deps.sendsTenantBearer ? readRecord() : null;
    const bearer = record?.backendUrl === baseUrl ? record.tenantBearer : undefined;
    return bearer && bearer.expiresAtMs > deps.clock.now() ? bearer.token : undefined;
  };

  return {
    readConnection,
    bearerFor,
    readChannels(): Channel[] {
      const record = readRecord();
      return record
        ? userComputersOf(record).map((channel) => ({ ...channel, backendUrl: record.backendUrl }))
        : [];
    },
    /** Finds the box without the app, which may have quit. */
    async refreshConnection() {
      const record = readRecord();
      if (!record?.credential || deps.isStopping()) return;
      const { backendUrl, credential } = record;
      const tenantBearer = bearerFor(backendUrl);
      const outcome = await exchangeDaemonCredential({ backendUrl, credential, clientHeaders, tenantBearer });
      if (outcome.kind === 'unavailable')
        return deps.log(`connection exchange unavailable (${outcome.reason}): ${outcome.detail}`);
      // The credential may have been withheld meanwhile.
      if (deps.isStopping() || readRecord()?.credential !== credential) return;
      const accountScope = (record.userComputer ?? record.userComputerRetry ?? readConnection())
        ?.accountScope;
      const { contents } = sealStateFile(JSON.stringify({ ...outcome.connection, accountScope }), key);
      writeFileAtomicSync(paths.connectionPath, contents, { mode: 0o600 });
    },
  };
}
export type CredentialFiles = ReturnType<typeof openCredentialFiles>;
