import { defineMessages } from '../messages/defineMessages.ts';

export const messages = defineMessages({
  adminBlockConnector: 'Connector: {serverName}',
  adminBlockApplicationId: 'Microsoft Entra application ID: {applicationId}',
  adminBlockErrorCode: 'Error code: {errorCode}',
  adminBlockTime: 'Time: {isoTime}',
});
