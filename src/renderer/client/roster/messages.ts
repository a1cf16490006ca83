import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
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
