import process from 'node:process';
import { setImmediate } from 'node:timers';
import type { Port } from './port.ts';
import { openServiceLine } from './serviceLine.ts';
import type { PortFrame } from './portFrame.ts';

/** Set by the host for the services that it starts, and holds their name. */
export const SERVICE_SETTING = 'TAMB_SERVICE_NAME';

/** A service answers over the ports that it is given: the host doesn't listen on this one. */
export type ParentPort = Pick<Port, 'onValue' | 'start'>;

/**
 * The line on which the host sends a service its first values and ports; null in a process that the host didn't
 * start as a service. Each service opens it, once, and from then on ends with the host.
 */
export function openParentPort(): ParentPort | null {
  const isService = process.env[SERVICE_SETTING] !== undefined;
  // The service's own child processes aren't services.
  delete process.env[SERVICE_SETTING];
  if (!isService) return null;
  if (!process.connected) process.exit();

  // The host may die at any moment; "disconnect" then tells of it.
  const line = openServiceLine(
    'service',
    (frame) => void process.send?.(frame, undefined, undefined, () => {}),
  );
  process.on('message', (frame) => line.receive(frame as PortFrame));
  process.once('disconnect', () => {
    line.leave();
    // Exits after the listeners of the ports, which may have something to put away.
    setImmediate(() => process.exit());
  });
  return line.port;
}
