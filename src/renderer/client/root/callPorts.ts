import { ClientError } from '../../../foundation/resources/clientFailure.ts';
import { captureError } from '../../platform/errorReports.ts';
import type { ClientModule } from '../clientModule.ts';
import type { RootPorts } from '../rootPorts.ts';

type Modules = readonly ClientModule<object>[];

/** What the modules offer under a name, in their order. */
export const portsNamed = <Name extends keyof RootPorts>(
  modules: Modules,
  name: Name,
): NonNullable<RootPorts[Name]>[] =>
  modules.flatMap(({ ports }) => {
    const port = (ports as RootPorts)[name];
    return port ? [port] : [];
  });

/** For work that an event began: an expected failure shows in the store's own state. Faults stay faults. */
export async function quietly(work: () => unknown): Promise<void> {
  try {
    await work();
  } catch (error) {
    if (!(error instanceof ClientError)) throw error;
    captureError(error, { area: 'client-events', level: 'warning' });
  }
}
