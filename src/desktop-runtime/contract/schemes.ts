import type { Stop } from '../../foundation/ports/listeners.ts';

export interface SchemeOptions {
  name: string;
  isFetchable?: boolean;
  isStreamed?: boolean;
  isCrossOrigin?: boolean;
  mayCacheCode?: boolean;
}

/** Addresses that the host itself answers. Only the app's own pages and content frames get an answer. */
export interface Schemes {
  /** Once, and before the runtime is ready. */
  register(list: readonly SchemeOptions[]): void;
  /** Requests carry range headers and an abort signal; bodies may be streams and may be cancelled. */
  serve(name: string, fn: (request: Request) => Promise<Response>): Stop;
  /** The form of an app address that frames and script requests can use. */
  loadable(url: string): string;
}
