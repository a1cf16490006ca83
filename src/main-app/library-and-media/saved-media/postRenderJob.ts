import type { DesktopRuntime } from '../../../desktop-runtime/contract/desktopRuntime.ts';
import type { Page } from '../../../desktop-runtime/contract/pages.ts';
import type { Value } from '../../../foundation/ports/value.ts';
import type { RpcValidator } from '../../../foundation/validate/rpcValidator.ts';
import { askOverPort } from './askOverPort.ts';

export const RENDER_JOB_CHANNEL = 'tamb:render-job';

export interface RenderJob<Reply> {
  order: Readonly<Record<string, Value>>;
  reply: RpcValidator<Reply>;
}

/** Has a page draw something; null when it goes away, or answers with something else. */
export async function postRenderJob<Reply>(
  { channels, life, ports }: Pick<DesktopRuntime, 'channels' | 'life' | 'ports'>,
  page: Page,
  { order, reply }: RenderJob<Reply>,
  signal?: AbortSignal,
): Promise<Reply | null> {
  const gpuRaster = life.graphics.features().rasterization?.startsWith('enabled') ?? false;
  const received = await askOverPort(
    ports,
    (port) => channels.tell(page, RENDER_JOB_CHANNEL, { ...order, gpuRaster }, [port]),
    signal,
  );
  const checked = reply.check(received, []);
  return checked.ok ? checked.value : null;
}
