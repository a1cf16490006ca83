import type { ParentPort } from '../foundation/ports/parentPort.ts';
import { parseJsonOrUndefined } from '../foundation/validate/json.ts';
import { isUnknownRecord } from '../foundation/validate/records.ts';
import type { Port } from '../foundation/ports/port.ts';
import type { Value } from '../foundation/ports/value.ts';
import {
  type CoordinatorBootstrap,
  parseCoordinatorBootstrap,
  RENDERER_PORT_MARKER,
  SHARED_CHANNELS,
} from '../contracts/coordinator/bootstrap.ts';
import type { CoordinatorFrame } from '../contracts/coordinator/portFrames.ts';

/** One port as its session uses it. Neither member ever throws. */
export interface Channel {
  post(frame: CoordinatorFrame): void;
  close(): void;
}

export interface RendererPort extends Channel {
  listen(handlers: { onFrame(frame: unknown): void; onClosed(): void }): void;
}

export type ChannelName = 'control' | 'data' | 'mainData';

export interface CarrierHandlers {
  onControlFrame(frame: unknown): void;
  onDataFrame(frame: unknown): void;
  onMainDataFrame(frame: unknown): void;
  /** Names the channel that is gone; without a name, all of them are. */
  onClosed(channel?: ChannelName): void;
  onRendererPortAttached?(port: RendererPort): void;
}

/** How the process was started, and the three channels that it was given. */
export interface CoordinatorCarrier {
  kind: 'fork-ipc' | 'parent-port';
  bootstrap: CoordinatorBootstrap;
  control: Channel;
  data: Channel;
  mainData: Channel;
  exitProcess(code: number): void;
  /** Only the first call counts. */
  bind(handlers: CarrierHandlers): void;
}

export type Adoption =
  { adopted: true; carrier: CoordinatorCarrier } | { adopted: false; rejection: { detail: string } };

const rejected = (detail: string): Adoption => ({ adopted: false, rejection: { detail } });

/** Takes the host's first message. */
export function adoptParentPortCarrier(
  first: { data: Value; ports: readonly Port[] },
  parent: Pick<ParentPort, 'onValue'>,
): Adoption {
  const parsed = parseCoordinatorBootstrap(isUnknownRecord(first.data) ? first.data.bootstrap : undefined);
  if (!parsed.accepted) return rejected(parsed.rejection.detail);
  const [control, data, mainData] = first.ports;
  if (!control || !data || !mainData) return rejected('parent handoff did not transfer three message ports');

  let isBound = false;
  const carrier: CoordinatorCarrier = {
    kind: 'parent-port',
    bootstrap: parsed.bootstrap,
    control: channelOf(control),
    data: channelOf(data),
    mainData: channelOf(mainData),
    exitProcess: (code) => process.exit(code),
    bind(handlers) {
      if (isBound) return;
      isBound = true;
      const closeOf = (channel: ChannelName) => () => handlers.onClosed(channel);
      listenTo(control, { onFrame: handlers.onControlFrame, onClosed: closeOf('control') });
      listenTo(data, { onFrame: handlers.onDataFrame, onClosed: closeOf('data') });
      listenTo(mainData, { onFrame: handlers.onMainDataFrame, onClosed: closeOf('mainData') });
      parent.onValue((value, [port]) => {
        if (!isAttachMessage(value) || !port) return;
        handlers.onRendererPortAttached?.({
          ...channelOf(port),
          listen: (listeners) => listenTo(port, listeners),
        });
      });
    },
  };
  return { adopted: true, carrier };
}

const channelOf = (port: Port): Channel => ({
  post: (frame) => port.post(frame as Value),
  close: () => port.close(),
});

function listenTo(port: Port, { onFrame, onClosed }: { onFrame(frame: unknown): void; onClosed(): void }) {
  port.onValue(onFrame);
  port.onClosed(onClosed);
  port.start();
}

const isAttachMessage = (value: unknown) =>
  isUnknownRecord(value) && Object.keys(RENDERER_PORT_MARKER).every((name) => value[name] === true);

const BOOTSTRAP_SWITCH = '--bootstrap=';

/** Takes the bootstrap from the command line, and the one channel that every forked process has. */
export function adoptForkIpcCarrier(args: readonly string[], channel: NodeJS.Process = process): Adoption {
  const given = args.find((arg) => arg.startsWith(BOOTSTRAP_SWITCH));
  if (given === undefined) return rejected('missing --bootstrap argument');
  const value = parseJsonOrUndefined(given.slice(BOOTSTRAP_SWITCH.length));
  if (value === undefined) return rejected('--bootstrap is not valid JSON');
  const parsed = parseCoordinatorBootstrap(value);
  if (!parsed.accepted) return rejected(parsed.rejection.detail);
  if (!channel.connected) return rejected('no renderer data channel was transferred');

  let isBound = false;
  const send = (message: unknown) => {
    if (channel.connected) channel.send?.(message, undefined, undefined, () => {});
  };
  const close = () => {
    if (channel.connected) channel.disconnect?.();
  };
  const carrier: CoordinatorCarrier = {
    kind: 'fork-ipc',
    bootstrap: parsed.bootstrap,
    control: { post: (frame) => send({ channel: SHARED_CHANNELS.control, frame }), close },
    data: { post: send, close },
    mainData: { post: (frame) => send({ channel: SHARED_CHANNELS.mainData, frame }), close },
    exitProcess(code) {
      channel.exitCode = code;
    },
    bind(handlers) {
      if (isBound) return;
      isBound = true;
      channel.on('message', (message: unknown) => {
        const envelope = isUnknownRecord(message) && 'frame' in message ? message : undefined;
        if (envelope?.channel === SHARED_CHANNELS.control) handlers.onControlFrame(envelope.frame);
        else if (envelope?.channel === SHARED_CHANNELS.mainData) handlers.onMainDataFrame(envelope.frame);
        else handlers.onDataFrame(message);
      });
      channel.once('disconnect', () => handlers.onClosed());
    },
  };
  return { adopted: true, carrier };
}
