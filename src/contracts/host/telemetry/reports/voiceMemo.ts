import { keepAllowlisted } from '../keepAllowlisted.ts';
import { type Reported, report, variants } from '../reportShape.ts';
import { atLeast0, flag, member, textLike } from '../rules.ts';

const memo = { memo_id: textLike(/^[0-9a-f]{32}$/), telemetry_version: member(['1']) };
const fromOne = (value: unknown): value is number => atLeast0(value) && value >= 1;

const memoEvent = variants('phase', {
  offered: report(memo),
  started: report({ ...memo, attempt: fromOne, warmth: member(['cold', 'warming', 'ready']) }),
  first_audio: report({ ...memo, ttfa_ms: atLeast0 }),
  seek: report({ ...memo, sequence: fromOne }),
  transcript: report({ ...memo, action: member(['expanded', 'collapsed']) }),
  ended: report(
    {
      ...memo,
      outcome: member(['completed', 'stopped', 'preempted', 'navigated', 'superseded', 'failed', 'disposed']),
      heard_audio: flag,
      listened_ms: atLeast0,
      audio_ms: atLeast0,
      elapsed_ms: atLeast0,
    },
    { where: ({ listened_ms, audio_ms }) => listened_ms <= audio_ms },
  ),
  fault: report({
    ...memo,
    fault_kind: member([
      'synthesis',
      'playback',
      'prefetch',
      'empty_text',
      'dictation_active',
      'call_active',
    ]),
  }),
});

export type VoiceMemoEvent = Reported<typeof memoEvent>;

/** The id is a hash: the memo's own key would name its message. */
export const voiceMemoTelemetry = (event: unknown): VoiceMemoEvent | undefined =>
  keepAllowlisted(memoEvent, event);
