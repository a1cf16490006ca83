import { errorMessage } from '../../../../foundation/errors/errorText.ts';
import { parseJsonOrUndefined } from '../../../../foundation/validate/json.ts';
import { text } from '../../../../foundation/validate/namedValidators.ts';
import { rpcObject } from '../../../../foundation/validate/rpcValidator.ts';
import type { ParkedInstaller } from './parkedInstaller.ts';

export interface WindowsInstallerOptions {
  perUserInstall?: boolean;
  /** A computer that is shutting down would end the installer halfway. */
  isSessionEnding?(): boolean;
  /** Runs PowerShell, and answers its standard output. */
  runPowerShell(args: readonly string[]): Promise<string>;
  allowedSigners?: readonly string[];
  quitApp(): void;
  log(line: string): void;
  /** The process must outlive this one. */
  startDetached(path: string, args: readonly string[], onError: (error: unknown) => void): void;
}

export interface WindowsInstallerUpdater extends ParkedInstaller {
  /** An install for one user asks for no administrator, so nobody needs to be there. */
  canInstallUnasked(): boolean;
  /** Fails unless the maker has signed the installer. */
  verifySignature(installerPath: string): Promise<void>;
}

const MAKERS_SIGNERS = ['Mivren, Inc.'];
const probeRule = rpcObject({ status: text, signerCommonName: text });

export function createWindowsInstallerUpdater(options: WindowsInstallerOptions): WindowsInstallerUpdater {
  const { runPowerShell, allowedSigners = MAKERS_SIGNERS, quitApp, log, startDetached } = options;
  return {
    canInstallUnasked: () => options.perUserInstall === true && !options.isSessionEnding?.(),
    async verifySignature(installerPath) {
      const output = await runPowerShell([
        '-NoProfile',
        '-NonInteractive',
        '-Command',
        signatureProbe(installerPath),
      ]);
      const probe = probeRule.check(parseJsonOrUndefined(output.trim()), []);
      if (!probe.ok) throw new Error('unreadable signature probe output');
      const { status, signerCommonName } = probe.value;
      if (status !== 'Valid') throw new Error(`signature status ${status}`);
      if (!allowedSigners.includes(signerCommonName))
        throw new Error(`unexpected signer "${signerCommonName}"`);
    },
    installOnQuit(path, { forceRun, onSpawnError }) {
      const args = ['--updated', '/S', ...(forceRun ? ['--force-run'] : [])];
      log(`Running installer: ${path} ${args.join(' ')}`);
      try {
        startDetached(path, args, onSpawnError);
      } catch (error) {
        log(`Installer spawn failed: ${errorMessage(error)}`);
        onSpawnError(error);
      }
    },
    quit: quitApp,
  };
}

const signatureProbe = (path: string): string =>
  [
    "$ErrorActionPreference = 'Stop'",
    `$signature = Get-AuthenticodeSignature -LiteralPath '${path.replaceAll("'", "''")}'`,
    "$name = if ($signature.SignerCertificate) { $signature.SignerCertificate.GetNameInfo('SimpleName', $false) } else { '' }",
    '[pscustomobject]@{ status = "$($signature.Status)"; signerCommonName = "$name" } | ConvertTo-Json -Compress',
  ].join('; ');
