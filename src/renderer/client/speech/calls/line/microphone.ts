import { CALL_AUDIO } from '../../../../../foundation/voice-call/realtimeWire.ts';
import {
  captureMicrophonePcm16,
  type SoundCapture,
} from '../../../../platform/audio/captureMicrophonePcm16.ts';
import { deviceProblemOf } from '../../../../platform/audio/deviceProblem.ts';
import { closeStream, openMicrophoneStream } from '../../../../platform/audio/microphoneStream.ts';

export interface Microphone {
  /** Null while there is none: the Bot can't hear the caller then, and reads what they write. */
  readonly stream: MediaStream | null;
  setMuted(isMuted: boolean): void;
  close(): void;
}

export interface MicrophoneOptions {
  deviceId: string | null;
  isMuted: boolean;
  onBlock(samples: Int16Array): void;
  /** It has vanished, or one has come. */
  onChange(stream: MediaStream | null): void;
}

/** 43 ms each, so that an interruption is heard soon. */
const BLOCK_SIZE = 1024;
/** After two seconds of silence, the service takes a sentence as ended. */
const BLOCKS_TO_END = (2 * CALL_AUDIO.rate) / BLOCK_SIZE;

async function request(deviceId: string | null): Promise<MediaStream | null> {
  try {
    return await openMicrophoneStream(deviceId);
  } catch (error) {
    if (deviceProblemOf(error) === 'missing') return null;
    throw error;
  }
}

/** Fails when the user or the system refuses. Once open, it follows the devices that come and go. */
export async function openMicrophone(options: MicrophoneOptions): Promise<Microphone> {
  const { onBlock, onChange } = options;
  let { isMuted } = options;
  let stream: MediaStream | null = null;
  let capture: SoundCapture | null = null;
  let isClosed = false;
  let isReplacing = false;

  const adopt = (next: MediaStream | null) => {
    const heardOut = capture?.stop();
    closeStream(stream);
    // The Bot would wait for the end of the sentence in which the microphone vanished, and answer nothing.
    if (!next)
      void heardOut?.then(() => {
        for (let sent = 0; sent < BLOCKS_TO_END; sent++) onBlock(new Int16Array(BLOCK_SIZE));
      });
    stream = next;
    for (const track of next?.getTracks() ?? []) {
      track.enabled = !isMuted;
      track.addEventListener('ended', () => void replace());
    }
    capture =
      next && captureMicrophonePcm16(next, { sampleRate: CALL_AUDIO.rate, blockSize: BLOCK_SIZE }, onBlock);
  };
  const replace = async () => {
    if (isClosed || isReplacing) return;
    isReplacing = true;
    // During the call, a microphone that is refused or busy is as good as none.
    const next = await request(options.deviceId).catch(() => null);
    isReplacing = false;
    if (isClosed) return closeStream(next);
    // A headset that is back may not be ready yet. What stands in for it goes on.
    if (!next && stream?.getAudioTracks()[0]?.readyState === 'live') return;
    const hadNone = stream === null;
    adopt(next);
    if (next || !hadNone) onChange(next);
  };
  /** The chosen one was unplugged, and another stands in for it. */
  const isChosenBack = async () => {
    const { deviceId } = options;
    if (deviceId === null || stream?.getAudioTracks()[0]?.getSettings().deviceId === deviceId) return false;
    const devices = await navigator.mediaDevices.enumerateDevices();
    return devices.some((device) => device.kind === 'audioinput' && device.deviceId === deviceId);
  };
  const follow = async () => {
    if (stream === null || (await isChosenBack().catch(() => false))) await replace();
  };
  const onDevices = () => void follow();

  adopt(await request(options.deviceId));
  navigator.mediaDevices.addEventListener('devicechange', onDevices);
  return {
    get stream() {
      return stream;
    },
    setMuted(next) {
      isMuted = next;
      // A muted track goes on giving silence, by which the service notices the end of a sentence.
      for (const track of stream?.getTracks() ?? []) track.enabled = !next;
    },
    close() {
      isClosed = true;
      navigator.mediaDevices.removeEventListener('devicechange', onDevices);
      void capture?.stop();
      closeStream(stream);
    },
  };
}
