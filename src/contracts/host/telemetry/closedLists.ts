import { REPORTED_ERRNO_NAMES } from '../../../foundation/errors/errnoNames.ts';
import { brandedEnumOf } from '../../../foundation/log/telemetryValues.ts';

const TRANSPORT_ERROR_CLASSES = [
  'Error',
  'TypeError',
  'AbortError',
  'DeadlineExceededError',
  'ConnectError',
] as const;

/** Why an event stream went down: a cause with a name, or an error's class, alone or with its system code. */
export const RECONNECT_CAUSES = [
  'client-paused',
  'away-park',
  'present-park',
  'dev-induced-offline',
  'network-return',
  'unknown',
  'manual_update',
  'manual_reset',
  'auto_update',
  'remote_reset',
  'reconnect',
  ...TRANSPORT_ERROR_CLASSES,
  ...TRANSPORT_ERROR_CLASSES.flatMap((errorClass) =>
    REPORTED_ERRNO_NAMES.map((errno) => `${errorClass}/${errno}` as const),
  ),
] as const;

export const TRANSCRIPT_ROW_KINDS = [
  'entry:message',
  'entry:send-message',
  'entry:event',
  'entry:notice',
  'entry:feedback',
  'entry:voice-call',
  'entry:user-attachment',
  'entry:spend-initiation',
  'entry:other',
  'timestamp',
  'unread-divider',
  'widget-prompt',
  'attachment-group',
  'agent-comm-group',
  'routine-event-group',
  'cloud-agent-group',
  'other',
] as const;

export const reconnectCause = brandedEnumOf(RECONNECT_CAUSES, 'unknown');
