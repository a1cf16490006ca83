import { randomBytes, randomUUID } from 'node:crypto';
import type { IncomingMessage } from 'node:http';
import type { Duplex } from 'node:stream';
import { type WebSocket, WebSocketServer } from 'ws';
import type { Clock } from '../../foundation/clock.ts';
import { MINUTE_MS } from '../../foundation/timing/durations.ts';
import {
  LINE_PROTOCOL,
  lineCloseCodes,
  secretOfProtocols,
} from '../../foundation/voice-call/realtimeWire.ts';
import { refuseUpgrade } from '../egress/tunnelEnd.ts';
import { type ClosableServer, createHttp1Only } from '../serving/bothHttpVersions.ts';
import { answerJson } from '../serving/loopback.ts';
import type { CloudAccount } from '../world/accounts.ts';
import { createScriptedModel } from './scriptedModel.ts';
import { openSpeechLine, type SpeechConversation } from './speechLine.ts';

/** `cut`: as the network would. `refused`: for good. `silent`: stays open, and nothing comes any more. */
export type LineDisturbance = 'cut' | 'refused' | 'silent';

export interface SpeechService {
  server: ClosableServer;
  /** A secret that opens lines for one account, for a short while. */
  admit(account: CloudAccount): { clientSecret: string; expiresAtMs: number };
  /**
   * What the caller says, one line for each stretch of sound. Without any, the service says that it can't understand.
   */
  script(account: CloudAccount, lines: readonly string[]): void;
  /** Answers how many lines were open. */
  disturb(account: CloudAccount, how: LineDisturbance): number;
  /** The next line begins a new conversation, whatever it asks for. */
  forget(account: CloudAccount): void;
}

const SECRET_LIVES_MS = 2 * MINUTE_MS;
const LONGEST_MESSAGE = 1024 * 1024;

/**
 * Speaks with callers over a WebSocket of its own. A page of the app has another origin than this listener, so only the
 * secret admits it, which no other page can know.
 */
export function createSpeechService({ clock }: { clock: Clock }): SpeechService {
  const secrets = new Map<string, { account: CloudAccount; expiresAtMs: number }>();
  const conversations = new Map<string, { account: CloudAccount; conversation: SpeechConversation }>();
  const scripts = new Map<CloudAccount, string[]>();
  const lines = new Map<WebSocket, { account: CloudAccount; fallSilent(): void }>();
  const sockets = new WebSocketServer({
    noServer: true,
    maxPayload: LONGEST_MESSAGE,
    handleProtocols: () => LINE_PROTOCOL,
  });
  const { server, close } = createHttp1Only((_, response) =>
    answerJson(response, 426, { error: 'Connect with a WebSocket.' }),
  );

  const conversationFor = (account: CloudAccount, askedFor: string | null): SpeechConversation => {
    const known = conversations.get(askedFor ?? '');
    if (known?.account === account) return known.conversation;
    const conversation: SpeechConversation = {
      id: `conversation-${randomUUID()}`,
      settings: null,
      itemIds: new Set(),
      model: createScriptedModel(
        () => /^Your name: (.+)$/m.exec(conversation.settings?.instructions ?? '')?.[1] ?? 'your Bot',
      ),
    };
    conversations.set(conversation.id, { account, conversation });
    return conversation;
  };

  server.on('upgrade', (request: IncomingMessage, line: Duplex, head: Buffer) => {
    const offered = (request.headers['sec-websocket-protocol'] ?? '').split(',').map((name) => name.trim());
    const admitted = secrets.get(secretOfProtocols(offered) ?? '');
    if (!admitted || admitted.expiresAtMs < clock.now()) return refuseUpgrade(line, 401);
    const { account } = admitted;
    sockets.handleUpgrade(request, line, head, (socket) => {
      const query = new URLSearchParams(request.url?.split('?')[1]);
      const opened = openSpeechLine({
        socket,
        conversation: conversationFor(account, query.get('conversation_id')),
        nextWords: () => scripts.get(account)?.shift() ?? null,
        clock,
      });
      lines.set(socket, { account, ...opened });
      socket.on('close', () => lines.delete(socket));
    });
  });

  return {
    server: {
      server,
      close() {
        close();
        for (const socket of sockets.clients) socket.terminate();
      },
    },
    admit(account) {
      for (const [secret, { expiresAtMs }] of secrets) if (expiresAtMs < clock.now()) secrets.delete(secret);
      const clientSecret = randomBytes(24).toString('base64url');
      const expiresAtMs = clock.now() + SECRET_LIVES_MS;
      secrets.set(clientSecret, { account, expiresAtMs });
      return { clientSecret, expiresAtMs };
    },
    script: (account, said) => void scripts.set(account, [...said]),
    disturb(account, how) {
      const own = [...lines].filter(([, line]) => line.account === account);
      for (const [socket, line] of own) {
        if (how === 'cut') socket.terminate();
        else if (how === 'refused') socket.close(lineCloseCodes.refused, 'The service ends this call.');
        else line.fallSilent();
      }
      return own.length;
    },
    forget(account) {
      for (const [id, held] of conversations) if (held.account === account) conversations.delete(id);
    },
  };
}
