import { defineMessages } from '../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  runNow: 'Run now',
  running: 'Running',
  edit: 'Edit',
  editPrompt: 'Edit your routine: {0}',
  copyId: 'Copy routine ID',
  delete: 'Delete',
  deleteTitle: 'Delete “{name}”',
  deleteDetail: "This deletes the routine and stops its future runs. This can't be undone.",
  deleting: 'Deleting...',
  cancel: 'Cancel',
  deleteFailed: 'Deleting failed. Check your connection and try again.',
  resume: 'Couldn’t turn this routine on. Try again.',
  pause: 'Couldn’t pause this routine. Try again.',
  run: 'Couldn’t start this routine. Try again.',
  instructions: 'Instructions',
  nextRun: 'Next run',
  paused: 'Paused',
  recentRuns: 'Recent runs',
  runLine: '{time} · {status, select, running {Running} ok {Finished} other {Failed}}',
  webhookUrl: 'Webhook URL',
  webhookUrlDetail:
    'The address an outside service sends its request to. Each request runs this routine once. It is the "POST to" field.',
  webhookKey: 'Webhook key',
  webhookKeyDetail:
    'A secret the sender includes so Orvo Bot knows the request really came from them. Share it only with the service that calls this routine. It is the "key" field.',
  webhookHeader: 'Header',
  webhookHeaderDetail:
    'Senders authenticate with this key: include an "Authorization: Bearer {key}" header in the webhook request',
  loading: 'Loading…',
  generating: 'Generating…',
  credentialFailed: 'Couldn’t load the webhook’s details.',
  retry: 'Retry',
  copyOf: 'Copy {label}',
  testWebhook: 'Send a test request',
  testFailed: 'The test request didn’t get through.',
});
