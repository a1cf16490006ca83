import { once } from 'node:events';
import { type IncomingMessage, request } from 'node:http';
import { createInterface } from 'node:readline';
import { clamp } from '../../../../foundation/clamp.ts';
import { reportDesktopEdgeFailure } from '../../../../foundation/errors/edgeFailures.ts';
import { isNonEmptyText, isNumberIn } from '../../../../foundation/validate/bounded.ts';
import { parseJsonOrUndefined } from '../../../../foundation/validate/json.ts';
import { isUnknownRecord } from '../../../../foundation/validate/records.ts';
import type { DevBoxControlPlane } from '../../../../main-core/environment/devBox.ts';

/** Has the container engine fetch the box's image. Percentages only ever grow. */
export async function pullDevBoxImage(
  { image, dockerSocketPath }: Pick<DevBoxControlPlane, 'image' | 'dockerSocketPath'>,
  onProgress: (percentage: number) => void,
): Promise<void> {
  const { name, tag } = splitReference(image);
  const asking = request({
    socketPath: dockerSocketPath,
    method: 'POST',
    path: `/images/create?fromImage=${encodeURIComponent(name)}&tag=${encodeURIComponent(tag)}`,
    headers: { 'Content-Type': 'application/json' },
  }).end();
  const [response] = (await once(asking, 'response')) as [IncomingMessage];
  if (response.statusCode !== 200) {
    response.resume();
    throw new Error(`engine pull returned HTTP ${response.statusCode}`);
  }

  const progressOf = createPullProgress();
  let failure: string | undefined;
  const broken = once(response, 'error').then(([error]) => Promise.reject(error as Error));
  broken.catch(() => {});
  const read = async () => {
    for await (const line of createInterface(response)) {
      if (line.trim() === '') continue;
      const step = parseJsonOrUndefined(line);
      if (!isUnknownRecord(step)) {
        reportDesktopEdgeFailure('dev-box', 'pull-progress-line', new Error('no JSON'));
        continue;
      }
      if (isNonEmptyText(step.error)) failure = step.error;
      const percentage = isNonEmptyText(step.error) ? undefined : progressOf(step);
      if (percentage !== undefined) onProgress(percentage);
    }
  };
  await Promise.race([read(), broken]);
  if (failure !== undefined) throw new Error(failure);
  if (!response.complete) throw new Error('the engine ended in the middle of the pull');
  onProgress(100);
}

/** A colon before the last slash belongs to the registry's port. */
export function splitReference(image: string): { name: string; tag: string } {
  const colon = image.indexOf(':', image.lastIndexOf('/') + 1);
  return colon < 0
    ? { name: image, tag: 'latest' }
    : { name: image.slice(0, colon), tag: image.slice(colon + 1) };
}

/** Gives the percentage after each step, or undefined if it hasn't grown. */
function createPullProgress(): (step: Record<string, unknown>) => number | undefined {
  const layers = new Map<string, { current: number; total: number }>();
  let last = 0;
  return ({ status, id, progressDetail }) => {
    if (!isNonEmptyText(id)) return undefined;
    if (status === 'Downloading') {
      const { current, total } = isUnknownRecord(progressDetail) ? progressDetail : {};
      if (isNumberIn(total, 1))
        layers.set(id, { current: Math.min(isNumberIn(current, 0) ? current : 0, total), total });
    } else if (status === 'Download complete' || status === 'Pull complete') {
      const layer = layers.get(id);
      if (layer) layer.current = layer.total;
    } else return undefined;

    const all = [...layers.values()];
    const total = all.reduce((sum, layer) => sum + layer.total, 0);
    if (total === 0) return undefined;
    const current = all.reduce((sum, layer) => sum + layer.current, 0);
    const percentage = clamp(Math.floor((current / total) * 100), 1, 100);
    if (percentage <= last) return undefined;
    last = percentage;
    return percentage;
  };
}
