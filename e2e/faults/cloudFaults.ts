import type { CloudControl } from '../../src/local-cloud/control/control.ts';
import { backendRefusal, type CallFault } from '../../src/local-cloud/serving/faults.ts';
import type { Bot } from './cast.ts';

type CloudFault = (control: CloudControl, bot: Bot) => Promise<unknown>;

const next =
  (call: keyof Bot['calls'], does: CallFault['does'], times = 1): CloudFault =>
  (control, bot) =>
    control.setFault({ call: bot.calls[call], times, does });

const unavailable = backendRefusal('unavailable');
const tooLong = { error: 'Too long.', failureCode: 'send/message-too-long' };

/** What the cloud can be told just before a prompt to this Bot. */
export const cloudFaults = {
  'the reply is lost': next('send', { kind: 'lose-reply' }),
  'the reply is held': next('send', { kind: 'hold-reply' }),
  'the prompt is slow': next('send', { kind: 'wait', ms: 1500 }),
  'the prompt meets an outage': next('send', unavailable, 2),
  'the token is refused': next('send', backendRefusal('unauthenticated')),
  'the prompt is refused': next('send', { kind: 'answer', status: 400, body: tooLong }),
  'the status of a prompt is unavailable': next('status', unavailable, 3),
  'reads fail': next('read', unavailable, 2),
  'a read is held': next('read', { kind: 'hold-reply' }),
  'the network is down': (control) => control.setReachable({ isReachable: false }),
  'an event is lost': (control) => control.disturbNextEvent({ disturbance: 'lost' }),
  'events are repeated': (control) =>
    Promise.all([control.disturbNextEvent({ disturbance: 'repeated' }), control.repeatWatchedRows()]),
  'the streams drop': (control) =>
    Promise.all([control.cutEventStreams({ kind: 'drop' }), control.endWatchStreams()]),
  'the gateway restarts': (control) => control.cutEventStreams({ kind: 'restart' }),
  'the box falls asleep': async (control) => {
    await control.sleepBox();
    await control.cutEventStreams({ kind: 'drop' });
  },
  'the echo comes after the reply': (control) => control.setHabits({ echoesAfterReply: true }),
} satisfies Record<string, CloudFault>;

/** Tells the app nothing: it has to find its way back by itself. */
export async function healCloud(control: CloudControl): Promise<void> {
  await control.clearFaults();
  await control.setHabits({ echoesAfterReply: false });
  await control.setReachable({ isReachable: true });
}
