import type { LayoutEpoch, Snapshot, WindowRequest } from '../layout/types.ts';
import type { ScrollerOptions } from '../options.ts';

/** Derives an epoch for each content width, and keeps rows mounted while a new width is taken in. */
export class ReadWidthEpoch {
  #host: LayoutEpoch;
  #widthPx: number | undefined;
  #last: LayoutEpoch | undefined;
  #retained: readonly string[] = [];

  constructor(host: LayoutEpoch) {
    this.#host = host;
  }

  /** The host's options never switch widths: only an observation does, together with the heights seen at it. */
  forHost(options: ScrollerOptions, current: LayoutEpoch): ScrollerOptions {
    this.#host = options.epoch;
    if (!options.readContentWidthPx) this.#widthPx = undefined;
    return this.#widthPx === undefined ? options : { ...options, epoch: this.at(current.contentWidthPx) };
  }

  observe(widthPx: number): void {
    if (widthPx > 0) this.#widthPx = widthPx;
  }

  current(): LayoutEpoch | undefined {
    return this.#widthPx === undefined ? undefined : this.at(this.#widthPx);
  }

  at(widthPx: number): LayoutEpoch {
    const contentWidthPx = Math.round(widthPx);
    const id = `${this.#host.id}:${contentWidthPx}`;
    if (this.#last?.id !== id) this.#last = { id, contentWidthPx };
    return this.#last;
  }

  retain(rowIds: readonly string[]): void {
    this.#retained = rowIds;
  }

  /** Lets go of the rows that the band holds anyway, and returns the others. */
  keepOutsideBand({ geometry, window }: Snapshot): readonly string[] {
    this.#retained = this.#retained.filter((rowId) => {
      const index = geometry.indexOf(rowId);
      return index !== undefined && (index < window.firstIndex || index > window.lastIndex);
    });
    return this.#retained;
  }

  /** Answers whether any row was retained. */
  release(): boolean {
    const hadRows = this.#retained.length > 0;
    this.#retained = [];
    return hadRows;
  }

  withRetainedRows(request: WindowRequest): WindowRequest {
    if (this.#retained.length === 0) return request;
    return { ...request, forcedRowIds: [...(request.forcedRowIds ?? []), ...this.#retained] };
  }
}
