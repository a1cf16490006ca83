import { spawn } from 'node:child_process';
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { attemptSync } from '../../foundation/attemptSync.ts';
import { errorMessage } from '../../foundation/errors/errorText.ts';
import { type Ceremony, SIGNER_NOTICES } from '../../foundation/model/passkeyFrames.ts';
import { isOneOf, isUnknownRecord } from '../../foundation/validate/records.ts';

const HELPER_NAME = process.platform === 'win32' ? 'tamb-webauthn-signer.exe' : 'tamb-webauthn-signer';

/** `repoRoot` is the folder of the app's resources in a packaged build. */
export function findNativeSignerHelper(of: {
  override?: string | undefined;
  isPackaged: boolean;
  repoRoot: string;
}) {
  const folders = of.isPackaged ? ['dist/native'] : ['target/release', 'target/debug'];
  const paths = of.override ? [of.override] : folders.map((folder) => join(of.repoRoot, folder, HELPER_NAME));
  return paths.find((path) => existsSync(path));
}

export type SignerOutcome =
  | { kind: 'result'; credentialJson: string }
  | { kind: 'error'; name: string; message: string; code?: string };

export type SignerEvent =
  | { kind: 'pin-required' | (typeof SIGNER_NOTICES)[number] }
  | { kind: 'pin-invalid'; retries?: number }
  | SignerOutcome;

export function parseSignerEvent(line: string, report: (problem: string) => void): SignerEvent | undefined {
  const parsed = attemptSync((): unknown => JSON.parse(line));
  const { kind, retries, credentialJson, name, message, code } =
    parsed.ok && isUnknownRecord(parsed.value) ? parsed.value : {};
  if (kind === 'pin-required' || isOneOf(SIGNER_NOTICES, kind)) return { kind };
  if (kind === 'pin-invalid') return { kind, ...(typeof retries === 'number' && { retries }) };
  if (kind === 'result' && typeof credentialJson === 'string') return { kind, credentialJson };
  if (kind === 'error' && typeof name === 'string' && typeof message === 'string')
    return { kind, name, message, ...(typeof code === 'string' && { code }) };
  report(`unreadable signer event ${line}${parsed.ok ? '' : `: ${errorMessage(parsed.error)}`}`);
  return undefined;
}

export interface SignerPrompt {
  windowHandle: number | null;
  askPin(request: { invalid: boolean; retries?: number | undefined }): Promise<string | null>;
  showNotice(kind: string): void;
}

/** The helper reads the ceremony, and later each PIN, as a line of JSON: arguments could be read by other programs. */
export async function runSigner(
  helper: string,
  ceremony: Ceremony,
  { prompt, signal, report }: { prompt: SignerPrompt; signal: AbortSignal; report(problem: string): void },
): Promise<SignerOutcome> {
  const child = spawn(helper, [], { stdio: ['pipe', 'pipe', 'ignore'], signal, killSignal: 'SIGKILL' });
  // If either fails, the helper's output ends without an outcome.
  for (const source of [child, child.stdin]) source.addListener('error', () => {});
  const send = (message: object) => child.stdin.write(`${JSON.stringify(message)}\n`);
  try {
    send({ ...ceremony, windowHandle: prompt.windowHandle });
    for await (const line of createInterface({ input: child.stdout })) {
      const event = parseSignerEvent(line, report);
      if (event?.kind === 'result' || event?.kind === 'error') return event;
      if (event?.kind === 'pin-required' || event?.kind === 'pin-invalid') {
        const { kind, ...rest } = event;
        const pin = await prompt.askPin({ invalid: kind === 'pin-invalid', ...rest });
        if (pin === null) return { kind: 'error', name: 'NotAllowedError', message: 'The user gave no PIN.' };
        send({ pin });
      } else if (event) prompt.showNotice(event.kind);
    }
    return { kind: 'error', name: 'UnknownError', message: 'The signer ended without an answer.' };
  } finally {
    child.kill('SIGKILL');
  }
}
