import type { Value } from '../../foundation/ports/value.ts';
import { createPortPair } from '../../foundation/ports/port.ts';
import { createManualClock } from '../../foundation/timing/testing/manualClock.ts';
import type { LocalCloud } from '../../local-cloud/startLocalCloud.ts';
import { createHostControl } from '../hostControl.ts';
import { createSlotRuntime, type SlotRuntimeDeps } from '../routing/slotRuntime.ts';
import { CoordinatorSessionFanout } from '../sessionFanout.ts';
import { createSeen } from './seen.ts';
import { openTestHost } from './testHost.ts';
import { answerControl, joinPort, openTestPage } from './testPorts.ts';

/** The coordinator with one page, in this process, so that a test can move its clock. The gateway is real. */
export async function openTestRuntime(cloud: LocalCloud, deps: Partial<SlotRuntimeDeps> = {}) {
  const host = await openTestHost(cloud);
  const clock = createManualClock();
  const lines = createSeen<string>();
  const [control, data] = [createPortPair(), createPortPair()];
  answerControl(control[0], host);
  const runtime = createSlotRuntime({
    host: createHostControl(joinPort(control[1], { opens: true })),
    log: lines.add,
    post: (family, payload) => pages.postEvent(family, payload),
    timing: { clock },
    ...deps,
  });
  const port = { post: (frame: unknown) => data[1].post(frame as Value), close: data[1].close };
  const pages = new CoordinatorSessionFanout(port, {
    dispatchRequest: runtime.dispatchPageRequest,
    onServing: runtime.greet,
  });
  data[1].onValue(pages.handleMessage);
  data[1].start();

  const askAsHost = (method: string, args: unknown = null) =>
    runtime.dispatchHostRequest({ method, args, signal: new AbortController().signal });
  await askAsHost('setSenderMachineId', { machineId: 'machine-1' });
  const page = openTestPage(data[0]);
  return { host, clock, lines, runtime, askAsHost, page, events: page.events, call: page.call };
}
export type TestRuntime = Awaited<ReturnType<typeof openTestRuntime>>;
