import { captureError } from '../../errorReports.ts';
import {
  createEntrypointErrorReporter,
  type EntrypointErrorEvent,
  type FaultWindow,
} from '../../faultReports.ts';
import type { EntrypointCatalog } from '../entrypointCatalog.ts';

/** Every failure of a view is reported here, and gets no further. */
export function createEntrypointErrorHandler(
  catalog: EntrypointCatalog,
  tell: (event: EntrypointErrorEvent) => void = () => {},
): (event: EntrypointErrorEvent) => void {
  const report = createEntrypointErrorReporter(globalThis as unknown as FaultWindow, catalog);
  return (event) => {
    const { error, entrypointId, surface, phase, source = phase } = event;
    captureError(error, { area: 'navigation', tags: { entrypoint: entrypointId, surface, phase, source } });
    report?.(event);
    tell(event);
  };
}
