import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  failedActions: 'Failed message actions',
  messageActions: 'Message actions',
  failedToSend: 'Failed to send',
  notDelivered: 'Not delivered yet',
  resend: 'Resend',
  delete: { text: 'Delete', context: 'an unsent message' },
  sending: 'Sending',
  uploading: 'Uploading {percent}',
  uploadProgress: 'Upload progress',
  cancelSend: 'Cancel',
  cancelUpload: 'Cancel upload',
  waitsToBeSent: 'Will be sent once {name} can be reached',
  cancelled: 'May have arrived already. If not, it comes back once {name} can be reached',
  sentWhileOffline: 'Sent while offline · {0}',
});
