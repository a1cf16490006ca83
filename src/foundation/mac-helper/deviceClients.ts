import { MINUTE_MS } from '../timing/durations.ts';
import { choice, flag, number } from '../validate/namedValidators.ts';
import {
  type Checked,
  type RpcValidator,
  rpcObject,
  rpcOptional,
  rpcRecord,
} from '../validate/rpcValidator.ts';
import { type CallMacHelper, callMacHelper, type HelperCallOptions } from './callMacHelper.ts';
import { errorMessage } from '../errors/errorText.ts';
import { HelperError, readReply, SidecarError } from './helperErrors.ts';
import type { LaunchReportSink } from './launchReport.ts';
import type { HelperReply } from './request.ts';

const STATUS_LIMIT_MS = 5000;
/** The system's prompt waits for the user. */
const PERMISSION_LIMIT_MS = 2 * MINUTE_MS;
const CALL_LIMIT_MS = MINUTE_MS;
const POSITION_LIMIT_MS = 30_000;
const ACROSS_IDLE_EXIT = { budgetMs: 15_000, afterClosed: 2 };

export const DEVICE_PERMISSIONS = ['calendar', 'reminders', 'contacts', 'notes', 'mail'] as const;
export type DevicePermission = (typeof DEVICE_PERMISSIONS)[number];

/** `needs_permission`: asking the system can still grant it. `denied`: only its settings can. */
const state = choice('ready', 'needs_permission', 'denied', 'unavailable');
export type DevicePermissionState = Checked<typeof state>;

const stateReply = rpcObject({ state });
const statesReply = rpcObject({ states: rpcRecord(state) });
const positionReply = rpcObject({ latitude: number, longitude: number, accuracyMeters: rpcOptional(number) });

export interface HelperClientOptions {
  installDir: string;
  call?: CallMacHelper;
  observe?: LaunchReportSink;
}

export interface DeviceCallOptions {
  /** False: don't start a helper that isn't running. */
  launch?: boolean;
  signal?: AbortSignal;
  /**
   * Whether the request is repeated if the helper ends meanwhile. Only for requests that may arrive twice.
   */
  retryAcrossIdleExit?: boolean;
}

/** For `refused`, the message is the helper's own text. */
export class DeviceCallError extends Error {
  override readonly name = 'DeviceCallError';
  readonly kind: 'refused' | 'cancelled' | 'interrupted' | 'malformed' | 'unavailable';

  constructor(cause: unknown) {
    super(errorMessage(cause), { cause });
    this.kind = kindOf(cause);
  }

  /** The answer was lost or garbled, so the helper may have done the work. */
  get mayBeDone(): boolean {
    return this.kind === 'interrupted' || this.kind === 'malformed';
  }
}

function kindOf(error: unknown): DeviceCallError['kind'] {
  if (error instanceof HelperError) return 'refused';
  const code = error instanceof SidecarError ? error.code : errorMessage(error);
  if (code === 'sidecar_aborted') return 'cancelled';
  if (/sidecar_timeout|sidecar_closed|ECONNRESET|EPIPE/.test(code)) return 'interrupted';
  return error instanceof SyntaxError || /^helper_missing_|sidecar_invalid_reply/.test(code)
    ? 'malformed'
    : 'unavailable';
}

interface Question<T> extends DeviceCallOptions {
  parameters?: object;
  timeoutMs: number;
  read(reply: HelperReply): T;
  reportsAs?: 'status' | 'request_permission';
}

const asker =
  (caller: 'device-tools' | 'location', { installDir, call = callMacHelper, observe }: HelperClientOptions) =>
  async <T>(operation: string, question: Question<T>): Promise<T> => {
    const { parameters = {}, timeoutMs, launch = true, signal, reportsAs: op } = question;
    const options: HelperCallOptions = {
      installDir,
      signal,
      ...(!launch && { launch }),
      ...(question.retryAcrossIdleExit && { retry: ACROSS_IDLE_EXIT }),
      ...(launch && op && { observe: (report) => observe?.({ ...report, caller, op }) }),
    };
    try {
      return question.read(await call(`${caller}/${operation}`, parameters, timeoutMs, options));
    } catch (error) {
      throw new DeviceCallError(error);
    }
  };

const reading =
  <T>(shape: RpcValidator<T>) =>
  (reply: HelperReply) =>
    readReply(shape, reply);
const readState = (reply: HelperReply) => readReply(stateReply, reply).state;
const STATUS = { timeoutMs: STATUS_LIMIT_MS, read: readState, reportsAs: 'status' } as const;
const REQUEST = { timeoutMs: PERMISSION_LIMIT_MS, read: readState, reportsAs: 'request_permission' } as const;

export function createDeviceToolsClient(client: HelperClientOptions) {
  const ask = asker('device-tools', client);
  return {
    statuses: async (options?: DeviceCallOptions) =>
      (await ask('status', { ...options, timeoutMs: STATUS_LIMIT_MS, read: reading(statesReply) })).states,
    status: (permission: DevicePermission, options?: DeviceCallOptions) =>
      ask('status', { ...options, ...STATUS, parameters: { permission } }),
    requestPermission: (permission: DevicePermission, options?: DeviceCallOptions) =>
      ask('request-permission', { ...options, ...REQUEST, parameters: { permission } }),
    call: (operation: string, parameters: object, options: DeviceCallOptions & { timeoutMs?: number } = {}) =>
      ask(operation, {
        ...options,
        parameters,
        timeoutMs: options.timeoutMs ?? CALL_LIMIT_MS,
        read: (reply) => reply,
      }),
  };
}
export type DeviceToolsClient = ReturnType<typeof createDeviceToolsClient>;

export function createLocationClient(client: HelperClientOptions) {
  const ask = asker('location', client);
  return {
    status: (options?: DeviceCallOptions) => ask('status', { ...options, ...STATUS }),
    requestPermission: (options?: DeviceCallOptions) => ask('request-permission', { ...options, ...REQUEST }),
    current: (options?: DeviceCallOptions) =>
      ask('current', { ...options, timeoutMs: POSITION_LIMIT_MS, read: reading(positionReply) }),
  };
}

/** Sending through the Mail app presses its button, for which the helper needs the accessibility permission. */
export function createMailAccessibilityClient(client: HelperClientOptions) {
  const ask = asker('device-tools', client);
  return {
    async status(options?: DeviceCallOptions): Promise<DevicePermissionState> {
      const { trusted, requested } = await ask('mail/accessibility', {
        ...options,
        retryAcrossIdleExit: true,
        timeoutMs: STATUS_LIMIT_MS,
        read: reading(rpcObject({ trusted: flag, requested: flag })),
      });
      if (trusted) return 'ready';
      return requested ? 'denied' : 'needs_permission';
    },
    async request(): Promise<DevicePermissionState> {
      const { trusted, prompted } = await ask('mail/request-accessibility', {
        timeoutMs: CALL_LIMIT_MS,
        read: reading(rpcObject({ trusted: flag, prompted: flag })),
      });
      if (trusted) return 'ready';
      return prompted ? 'needs_permission' : 'denied';
    },
  };
}
