import type { Ports } from '../../../desktop-runtime/contract/ports.ts';
import type { Port } from '../../../foundation/ports/port.ts';
import type { Value } from '../../../foundation/ports/value.ts';
import { onAbort } from '../../../foundation/timing/abort.ts';

/** The first message on a port that a page gets along with its work; null when the port closes or the signal aborts. */
export async function askOverPort(
  ports: Pick<Ports, 'pair'>,
  post: (replyPort: Port) => void,
  signal?: AbortSignal,
): Promise<Value> {
  const [own, theirs] = ports.pair();
  const reply = Promise.withResolvers<Value>();
  const giveUp = () => reply.resolve(null);
  own.onValue(reply.resolve);
  own.onClosed(giveUp);
  own.start();
  const cancelling = onAbort(signal, giveUp);
  try {
    if (!signal?.aborted) post(theirs);
    return await reply.promise;
  } finally {
    cancelling.dispose();
    own.close();
  }
}
