import { randomBytes, randomUUID } from 'node:crypto';
import {
  passkeyRelayPaths,
  type ProviderFrame,
  readFrameBatch,
} from '../../foundation/model/passkeyFrames.ts';
import { onAbort } from '../../foundation/timing/abort.ts';
import type { GatewayPaths } from '../gateway/gatewayServer.ts';
import type { Script } from '../scripted-bot/turn.ts';
import { answerJson, type Response } from '../serving/loopback.ts';
import type { CloudAccount } from '../world/accounts.ts';
import { lineTo } from './computer.ts';

interface Provider {
  id: string;
  machineId: string;
  stream: Response;
  /** Null tells that the provider has left. */
  waiting: Map<string, (end: ProviderFrame | null) => void>;
}

const send = ({ stream }: Provider, frame: object) => stream.write(`${JSON.stringify(frame)}\n`);

/** The box's side of the passkey relay. A computer connects only when it has a signer. */
export function createPasskeyRelay(): { paths: GatewayPaths; passkey: Script } {
  const providers = new Map<CloudAccount, Provider[]>();
  const providersOf = (account: CloudAccount) => providers.get(account) ?? [];
  return {
    paths: {
      [passkeyRelayPaths.connect]({ account, body, response }) {
        const batch = readFrameBatch(body);
        const hello = batch.ok && batch.value.frames.find((frame) => frame.kind === 'hello');
        if (!hello) return answerJson(response, 400, { error: 'A provider begins with its hello.' });
        const { computerId: machineId = '' } = hello;
        const provider: Provider = { id: randomUUID(), machineId, stream: response, waiting: new Map() };
        providers.set(account, [...providersOf(account), provider]);
        response.writeHead(200, { 'content-type': 'application/x-ndjson' }).once('close', () => {
          providers.set(
            account,
            providersOf(account).filter((one) => one !== provider),
          );
          for (const tell of provider.waiting.values()) tell(null);
        });
        send(provider, { kind: 'welcome', providerId: provider.id });
      },
      [passkeyRelayPaths.frames]({ account, body, response }) {
        const batch = readFrameBatch(body);
        const provider = batch.ok && providersOf(account).find(({ id }) => id === batch.value.providerId);
        if (!batch.ok || !provider)
          return answerJson(response, 400, { error: 'The batch is malformed, or its provider is unknown.' });
        for (const frame of batch.value.frames)
          if (frame.kind === 'result' || frame.kind === 'error')
            provider.waiting.get(frame.requestId)?.(frame);
        answerJson(response, 200, null);
      },
    },
    async passkey(turn) {
      const provider = lineTo(providersOf(turn.account), turn.prompt.machineId);
      if (!provider) return turn.say('Your computer offers no security key.');
      const requestId = randomUUID();
      const ended = Promise.withResolvers<ProviderFrame | null>();
      provider.waiting.set(requestId, ended.resolve);
      const interruption = onAbort(turn.signal, () => {
        send(provider, { kind: 'cancel', requestId });
        ended.resolve(null);
      });
      const optionsJson = JSON.stringify({
        rpId: turn.rest || 'example.com',
        challenge: randomBytes(16).toString('base64url'),
      });
      send(provider, {
        kind: 'ceremony',
        requestId,
        ceremony: { kind: 'get', origin: 'https://login.example.com', optionsJson },
      });
      const end = await ended.promise;
      interruption.dispose();
      provider.waiting.delete(requestId);
      await turn.say(end?.kind === 'result' ? 'I’m signed in.' : 'I couldn’t sign in.');
    },
  };
}
