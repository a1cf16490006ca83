import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  undisclosedFailure: 'Something went wrong. Try again.',
  unknownFailure: 'Something went wrong: {detail}',
  addressInvalid: '{address} isn’t an address that can be written to.',
  platformNotConnected: '{platform} isn’t connected.',
  deliveryFailed: 'The message couldn’t be delivered to {platform}: {technicalDetail}',
  activityWorking: 'Working',
  activityThinking: 'Thinking',
  activityPondering: 'Thinking it over',
  activitySearching: 'Searching',
  activityLookingUp: 'Looking it up',
  activityReading: 'Reading',
  activityWriting: 'Writing',
  activityRunning: 'Running a command',
  activityComputer: 'Using the computer',
  activityMessaging: 'Messaging',
  activityMessagingNamed: 'Messaging {name}',
  activityConnectingApp: 'Connecting to a third party app',
  activityConnectingTo: 'Connecting to {service}',
});
