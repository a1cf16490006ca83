import { reportDesktopEdgeFailureClass } from '../errors/edgeFailures.ts';
import { withBoundedDurableFileCopies } from './damagedCopies.ts';
import { type DurableFile, type DurableFileOptions, openDurableFileSync } from './durableFile.ts';
import { reportDesktopDurableFileLine } from './fileWarnings.ts';
import { createTambDurableFileOwner, type TambDurableFileOwner } from './fileOwner.ts';

/** A durable file that keeps few damaged copies, and whose troubles are logged and reported under an area's name. */
export function openReportedFile<T>(
  path: string,
  { area, parse }: Pick<DurableFileOptions<T>, 'parse'> & { area: string },
): { file: DurableFile<T>; owner: TambDurableFileOwner } {
  const log = reportDesktopDurableFileLine;
  const owner = createTambDurableFileOwner({
    log,
    report: (event, causeTag) => reportDesktopEdgeFailureClass(area, event, causeTag),
  });
  return {
    owner,
    file: withBoundedDurableFileCopies(path, openDurableFileSync(path, { parse, owner }), { log }),
  };
}
