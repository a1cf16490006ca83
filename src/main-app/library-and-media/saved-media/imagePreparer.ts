import imagePreparerPage from '../../../bridges/imagePreparerPage.ts?script';
import {
  PREPARER_CHANNEL,
  type PreparerReply,
  type PreparerRequest,
  preparerReply,
} from '../../../contracts/bridges/imagePreparer.ts';
import type { DesktopRuntime } from '../../../desktop-runtime/contract/desktopRuntime.ts';
import type { HiddenPage } from '../../../desktop-runtime/contract/hiddenPages.ts';
import { errorClassText } from '../../../foundation/errors/errorText.ts';
import { createDeadlinePolicy } from '../../../foundation/timing/deadline.ts';
import { MINUTE_MS } from '../../../foundation/timing/durations.ts';
import { askOverPort } from './askOverPort.ts';

export type LivePreparers = Set<Pick<HiddenPage, 'close'>>;

/** A picture can keep its page busy for good. A large one takes half a minute where the computer is busy. */
const patience = createDeadlinePolicy({ name: 'image-preparer', timeoutMs: 2 * MINUTE_MS });

export interface ImagePreparer {
  prepare(request: PreparerRequest): Promise<PreparerReply>;
  close(): void;
}

const failed = (errorClass: string): PreparerReply => ({ kind: 'failed', errorClass });

export function parsePreparerReply(received: unknown): PreparerReply {
  const checked = preparerReply.check(received, []);
  return checked.ok ? checked.value : failed('MalformedReply');
}

/** Has a hidden page read pictures, so that a malicious one meets that page's sandbox and not the host. */
export function createImagePreparer(
  { hiddenPages, ports }: Pick<DesktopRuntime, 'hiddenPages' | 'ports'>,
  live: LivePreparers,
): ImagePreparer {
  const page = hiddenPages.open(imagePreparerPage);
  live.add(page);
  const gone = Promise.withResolvers<PreparerReply>();
  page.onProcessGone(() => gone.resolve(failed('RenderProcessGone')));
  const ready = page.whenReady.then(
    () => null,
    (error: unknown) => failed(errorClassText(error)),
  );
  const ask = async (request: PreparerRequest, signal: AbortSignal) => {
    const failure = await Promise.race([gone.promise, ready]);
    if (failure) return failure;
    const reply = askOverPort(ports, (port) => page.tell(PREPARER_CHANNEL, request, [port]), signal);
    return Promise.race([gone.promise, reply.then(parsePreparerReply)]);
  };
  return {
    prepare: (request) =>
      patience.run((signal) => ask(request, signal)).catch((error: unknown) => failed(errorClassText(error))),
    close() {
      live.delete(page);
      page.close();
    },
  };
}
