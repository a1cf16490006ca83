import { parseJsonOrUndefined } from '../validate/json.ts';
import { anyValue, choice, flag, number, text } from '../validate/namedValidators.ts';
import {
  type Checked,
  rpcArray,
  rpcNullable,
  rpcObject,
  rpcOptional,
  type RpcValidator,
} from '../validate/rpcValidator.ts';
import { rpcVariants } from '../validate/rpcVariants.ts';
import { toolDescriptor } from './callTools.ts';

// What a page and the speech service say to each other: one JSON object in each text message of a WebSocket.

/** Sound both ways: one channel of little-endian 16-bit samples. */
export const CALL_AUDIO = { type: 'audio/pcm', rate: 24_000 } as const;
/** One message of the service carries this much sound; a page may send less at a time. */
export const AUDIO_FRAME_MS = 100;
export const TRANSCRIPTION_MODEL = 'tamb-transcribe';

export const PING_EVERY_MS = 5_000;
/** A line that has been silent for this long counts as dead. */
export const LONGEST_SILENCE_MS = 15_000;

/** A page may close with these. The service ends a call for good with `refused`; any other code can be redialled. */
export const lineCloseCodes = { final: 1000, resumable: 4000, refused: 1008 } as const;

const item = rpcVariants('type', {
  function_call: { name: text, call_id: text, arguments: text },
  function_call_output: { id: rpcOptional(text), call_id: text, output: anyValue },
  message: {
    role: choice('assistant'),
    content: rpcArray(rpcObject({ type: choice('text'), text })),
  },
});

const format = rpcObject({ type: text, rate: number });

const clientFrame = rpcVariants('type', {
  'session.update': {
    session: rpcObject({
      voice: rpcOptional(text),
      resumption: rpcObject({ enabled: flag }),
      instructions: text,
      turn_detection: rpcObject({ type: choice('server_vad') }),
      audio: rpcObject({
        input: rpcObject({
          format,
          transcription: rpcObject({ model: text, language_hint: rpcOptional(text) }),
        }),
        output: rpcObject({ format, speed: number }),
      }),
      tools: rpcArray(toolDescriptor),
    }),
  },
  'input_audio.append': { audio: text },
  'response.create': { instructions: rpcOptional(text) },
  'conversation.item.create': { event_id: rpcOptional(text), item },
  'conversation.item.delete': { event_id: text, item_id: text },
  /** `audio_end_ms`: what was played of the item, not what has arrived. */
  'conversation.item.truncate': { item_id: text, audio_end_ms: number },
});
export type ClientFrame = Checked<typeof clientFrame>;
export type ItemFrame = Extract<ClientFrame, { type: 'conversation.item.create' }>;
export type CallItem = Checked<typeof item>;

const serviceEvent = rpcVariants('type', {
  /** With the id that was asked for, that conversation goes on. */
  'conversation.created': { conversation_id: text },
  'session.updated': {},
  ping: {},
  /** While an answer plays, this interrupts it. */
  'input_audio.speech_started': { item_id: text },
  'input_audio.speech_stopped': { item_id: text },
  /** Transcripts carry all of the item's text so far. */
  'input_audio.transcript': { item_id: text, text },
  'response.created': { response_id: text, by: choice('client', 'server', 'orchestrator') },
  'response.transcript': { item_id: text, text },
  'response.audio': { item_id: text, audio: text },
  'response.tool_call': { call_id: text, name: text, arguments: text },
  'response.done': { response_id: text, status: choice('completed', 'interrupted', 'failed') },
  /** `event_id` names the frame that went wrong. */
  error: { code: text, message: text, event_id: rpcNullable(text) },
});
export type ServiceEvent = Checked<typeof serviceEvent>;

const readAs =
  <Frame>(validator: RpcValidator<Frame>) =>
  (message: string): Frame | null => {
    const read = validator.check(parseJsonOrUndefined(message), []);
    return read.ok ? read.value : null;
  };

/** Null for what isn't in the list: nonsense, or an event of a later version. */
export const readServiceEvent = readAs(serviceEvent);
export const readClientFrame = readAs(clientFrame);

export function encodeSamples(samples: Int16Array): string {
  return new Uint8Array(samples.buffer, samples.byteOffset, samples.byteLength).toBase64();
}

/** Fails for a text that is no base64. */
export function decodeSamples(audio: string): Int16Array {
  const bytes = Uint8Array.fromBase64(audio);
  return new Int16Array(bytes.buffer, 0, bytes.length >> 1);
}

export const LINE_PROTOCOL = 'tamb-realtime';
const SECRET = 'secret.';
const BASE64URL = { alphabet: 'base64url' } as const;

/** A page can't set a socket's headers, so the secret travels as a subprotocol, in letters that one may have. */
export const lineProtocols = (clientSecret: string): string[] => [
  LINE_PROTOCOL,
  SECRET + new TextEncoder().encode(clientSecret).toBase64({ ...BASE64URL, omitPadding: true }),
];

/** Null without both subprotocols. */
export function secretOfProtocols(protocols: Iterable<string>): string | null {
  const offered = [...protocols];
  const secret = offered.find((name) => name.startsWith(SECRET))?.slice(SECRET.length);
  if (secret === undefined || !offered.includes(LINE_PROTOCOL)) return null;
  try {
    return new TextDecoder().decode(Uint8Array.fromBase64(secret, BASE64URL));
  } catch {
    return null;
  }
}

/** Sound goes encrypted, or stays on this computer. */
export function isDialableLine(address: string): boolean {
  const url = URL.parse(address);
  if (!url || url.username || url.password) return false;
  return url.protocol === 'wss:' || (url.protocol === 'ws:' && url.hostname === '127.0.0.1');
}
