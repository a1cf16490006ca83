import { createPortSession, type PortSession } from '../foundation/edge/portSession.ts';
import type { Channel, RendererPort } from './carriers.ts';
import { parseCoordinatorFrame } from '../contracts/coordinator/portFrames.ts';
import type { SourceFailure } from '../contracts/coordinator/sourceFailure.ts';
import type { DispatchRequest } from './routing/pageRequests.ts';
import { toWireFailure } from './wireFailure.ts';

export interface SessionFanoutOptions {
  dispatchRequest: DispatchRequest;
  onServing(session: PortSession<SourceFailure>): void;
}

/** The sessions of all pages: the one of the port that the process was started with, and those that come later. */
export class CoordinatorSessionFanout {
  readonly #options: SessionFanoutOptions;
  readonly #first: PortSession<SourceFailure>;
  readonly #attached = new Set<PortSession<SourceFailure>>();

  constructor(dataPort: Channel, options: SessionFanoutOptions) {
    this.#options = options;
    this.#first = this.#serve(dataPort);
  }

  get settled() {
    return this.#first.settled;
  }
  handleMessage = (message: unknown): void => this.#first.handleMessage(message);
  handlePortClosed = (): void => this.#first.handlePortClosed();

  postEvent = (family: string, payload: unknown): void => {
    this.#first.postEvent(family, payload);
    for (const session of this.#attached) session.postEvent(family, payload);
  };

  attach = (port: RendererPort): void => {
    const session = this.#serve(port);
    this.#attached.add(session);
    void session.settled.then(() => this.#attached.delete(session));
    port.listen({ onFrame: session.handleMessage, onClosed: session.handlePortClosed });
  };

  #serve(port: Channel): PortSession<SourceFailure> {
    return createPortSession({
      ...this.#options,
      port,
      opens: false,
      parseFrame: parseCoordinatorFrame,
      failureOf: toWireFailure,
    });
  }
}
