import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  phoneCall: 'Phone call',
  transferredToYou: 'Transferred to you',
  transferredTo: 'Transferred to {target}',
  failedToConnect: 'Didn’t go through',
  noAnswer: 'No answer',
  endingCall: 'Ending call…',
  connectingYou: 'Connecting you…',
  dialling: 'Calling…',
  putMeThrough: 'Put me through',
  controlRefused: 'That came too late',
  controlFailed: 'That didn’t reach the call. Try again.',
  expired: 'Recording and transcript no longer available',
  stillGoing: 'The call is still going. The full transcript will be here when it ends.',
  transcriptToCome: 'The live transcript will show here once the call connects',
  playRecording: 'Play recording',
  pauseRecording: 'Pause recording',
  recordingProcessing: 'The recording is being prepared',
  recordingFailed: 'The recording is missing',
  getRecording: 'Get it again',
  recordingNotSent: 'Couldn’t do that with the recording. Try again.',
});
