import { writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { withApp } from '../e2e/harness/withApp.ts';
import { speechLike } from '../src/local-cloud/speech/speechLike.ts';
import { type Sound, wavOf } from '../src/local-cloud/speech/wavFile.ts';
import { checkRatio } from './ratio.ts';

/**
 * How soon a call answers, by the clock of the service's sound: it sends a block of 100 ms every 100 ms. The Bot is heard
 * before the second block has come, and silent within two of them once the caller speaks.
 */
const TURNS = 8;
const RATE = 48_000;

/** The caller interrupts one story after the other. */
function callerSound(): Sound {
  const pause = new Int16Array(3.5 * RATE);
  const { samples } = speechLike('tell me', { sampleRate: RATE });
  const sound = new Int16Array(TURNS * (pause.length + samples.length) + 30 * RATE);
  for (let turn = 0; turn < TURNS; turn++)
    sound.set(samples, turn * (pause.length + samples.length) + pause.length);
  return { samples: sound, sampleRate: RATE };
}

/** Notes in the page when sound comes, plays and stops. The app knows nothing of it. */
function watchCall() {
  const heard = { begins: [] as number[], cuts: [] as number[], paces: [] as number[] };
  let blockAt: number | null = null;
  let lastBlockAt = 0;
  let callerAt: number | null = null;
  let isPlaying = false;

  const Socket = WebSocket;
  window.WebSocket = class extends Socket {
    constructor(url: string | URL, protocols?: string | string[]) {
      super(url, protocols);
      this.addEventListener('message', ({ data }) => {
        const now = performance.now();
        if (String(data).includes('"response.created"')) blockAt = null;
        if (!String(data).includes('"response.audio"')) return;
        if (blockAt === null) blockAt = now;
        else heard.paces.push(now - lastBlockAt);
        lastBlockAt = now;
      });
    }
  };
  const { start, stop } = AudioBufferSourceNode.prototype;
  AudioBufferSourceNode.prototype.start = function (when = 0) {
    start.call(this, when);
    if (this.context.sampleRate !== 24_000) return;
    const inMs = Math.max(0, when - this.context.currentTime) * 1000;
    if (!isPlaying && blockAt !== null) heard.begins.push(performance.now() + inMs - blockAt);
    isPlaying = true;
  };
  AudioBufferSourceNode.prototype.stop = function () {
    stop.call(this);
    if (isPlaying && callerAt !== null) heard.cuts.push(performance.now() - callerAt);
    isPlaying = false;
  };
  const { createMediaStreamSource } = AudioContext.prototype;
  AudioContext.prototype.createMediaStreamSource = function (stream) {
    const source = createMediaStreamSource.call(this, stream);
    if (this.sampleRate !== 24_000) return source;
    const tap = this.createScriptProcessor(256, 1, 1);
    let quietBlocks = 0;
    tap.addEventListener('audioprocess', ({ inputBuffer }) => {
      const isLoud = inputBuffer.getChannelData(0).some((sample) => Math.abs(sample) > 0.02);
      // A pause between two words is no silence.
      if (isLoud && quietBlocks > 100) callerAt = performance.now() - (2 * 256) / 24;
      quietBlocks = isLoud ? 0 : quietBlocks + 1;
    });
    source.connect(tap).connect(this.destination);
    return source;
  };
  Object.assign(window, { heard });
}

const microphone = join(tmpdir(), `voice-call-bench-${process.pid}.wav`);
writeFileSync(microphone, wavOf(callerSound()));

await withApp({ world: {}, microphone }, async (app) => {
  await app.cloud.control.scriptCaller({ lines: Array.from({ length: TURNS }, () => 'story') });
  await app.chat.botRow('Server Bot').click();
  await app.page.evaluate(watchCall);
  await app.page.getByRole('button', { name: 'Call Server Bot' }).click();
  const read = () =>
    app.page.evaluate(() => (window as unknown as { heard: Record<string, number[]> }).heard);
  await app.page.waitForFunction(
    (turns) => (window as unknown as { heard: { cuts: number[] } }).heard.cuts.length >= turns - 1,
    TURNS,
    { timeout: 90_000 },
  );
  const { begins = [], cuts = [], paces = [] } = await read();
  // The first blocks of an answer come at once, ahead of their time.
  const steady = paces.filter((ms) => ms > 50);
  const list = (times: readonly number[]) => times.map((ms) => ms.toFixed(0)).join(', ');
  console.log(`begins ${list(begins)}; cuts ${list(cuts)}`);
  checkRatio('from the first block of an answer to its sound', 'ms', begins, steady, 1);
  checkRatio('from the caller’s first sound to the Bot’s silence', 'ms', cuts, steady, 2);
});
