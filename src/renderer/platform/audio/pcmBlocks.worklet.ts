/** What the browser offers a script on its sound thread; the page's own types leave it out. */
declare class AudioWorkletProcessor {
  readonly port: MessagePort;
}
declare function registerProcessor(
  name: string,
  processor: new (node: { processorOptions: { blockSize: number } }) => AudioWorkletProcessor,
): void;

/** Gathers the first channel into blocks. The page gets each of them, however late it reads. */
class PcmBlocks extends AudioWorkletProcessor {
  readonly #block: Int16Array;
  #length = 0;

  constructor({ processorOptions }: { processorOptions: { blockSize: number } }) {
    super();
    this.#block = new Int16Array(processorOptions.blockSize);
  }

  process([channels]: Float32Array[][]): boolean {
    for (const sample of channels?.[0] ?? []) {
      this.#block[this.#length++] = Math.round(Math.max(-1, Math.min(1, sample)) * 0x7fff);
      if (this.#length < this.#block.length) continue;
      this.port.postMessage(this.#block);
      this.#length = 0;
    }
    return true;
  }
}

registerProcessor('pcm-blocks', PcmBlocks);
