import type { Ceremony, ProviderFrame } from '../../foundation/model/passkeyFrames.ts';
import { onAbort } from '../../foundation/timing/abort.ts';
import { parseJsonOrUndefined } from '../../foundation/validate/json.ts';
import { isUnknownRecord } from '../../foundation/validate/records.ts';
import type { HostControl } from '../hostControl.ts';
import { runSigner } from './nativeSigner.ts';

export interface CeremonyDeps {
  host: Pick<
    HostControl,
    'requestWebAuthnConsent' | 'requestWebAuthnPin' | 'showWebAuthnNotice' | 'endWebAuthnPrompt'
  >;
  helper: string;
  log(line: string): void;
}

/** Null when the options name more than one site: the user would approve one, and the key might sign for another. */
function relyingPartyOf({ origin, optionsJson }: Ceremony): string | null {
  const options = parseJsonOrUndefined(optionsJson);
  if (!isUnknownRecord(options)) return null;
  const named = [options, options.publicKey]
    .filter(isUnknownRecord)
    .flatMap(({ rpId, rp }) => [rpId, isUnknownRecord(rp) ? rp.id : undefined])
    .filter((id) => id !== undefined);
  const [rpId = URL.parse(origin)?.hostname] = named;
  return typeof rpId === 'string' && named.every((id) => id === rpId) ? rpId : null;
}

/** Asks the user, has the key sign, and tells the box of each step. A cancelled request is told nothing more. */
export async function relayCeremony(
  { requestId, ceremony }: { requestId: string; ceremony: Ceremony },
  {
    host,
    helper,
    log,
    send,
    signal,
  }: CeremonyDeps & { send(frames: ProviderFrame[]): void; signal: AbortSignal },
): Promise<void> {
  const rpId = relyingPartyOf(ceremony);
  const consent =
    rpId === null
      ? null
      : await host.requestWebAuthnConsent({ origin: ceremony.origin, rpId }, signal).catch(() => null);
  if (!consent?.approved) {
    if (signal.aborted) return;
    return send([
      { kind: 'stage', requestId, stage: 'grant', outcome: consent ? 'declined' : 'failed' },
      { kind: 'error', requestId, name: 'NotAllowedError', message: 'The request was not allowed.' },
    ]);
  }

  const { promptId, windowHandle } = consent;
  const endPrompt = () => void host.endWebAuthnPrompt({ promptId }).catch(() => {});
  const cancellation = onAbort(signal, endPrompt);
  if (signal.aborted) return;
  send([{ kind: 'stage', requestId, stage: 'grant', outcome: 'ok' }]);
  const outcome = await runSigner(helper, ceremony, {
    signal,
    // The line may hold a credential.
    report: () => log('unreadable signer event'),
    prompt: {
      windowHandle,
      askPin: (request) =>
        host.requestWebAuthnPin({ promptId, ...request }).then(
          ({ pin }) => pin,
          () => null,
        ),
      showNotice: (kind) => void host.showWebAuthnNotice({ promptId, kind }).catch(() => {}),
    },
  });
  cancellation.dispose();
  if (signal.aborted) return;
  endPrompt();
  send([
    { kind: 'stage', requestId, stage: 'sign', outcome: outcome.kind === 'result' ? 'ok' : 'failed' },
    { ...outcome, requestId },
  ]);
}
