import type { MessageId } from '../../../foundation/messages/defineMessages.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { text } from './messages.ts';

export interface RunStatusPresentation {
  label: MessageId;
  badgeTone: 'yellow' | 'green' | 'red' | 'muted';
  textTone: 'yellow' | 'green' | 'red' | 'secondary';
}

const muted = { badgeTone: 'muted', textTone: 'secondary' } as const;

const presentations = new Map<string, RunStatusPresentation>([
  ['running', { label: text.runRunning, badgeTone: 'yellow', textTone: 'yellow' }],
  ['succeeded', { label: text.runSucceeded, badgeTone: 'green', textTone: 'green' }],
  ['failed', { label: text.runFailed, badgeTone: 'red', textTone: 'red' }],
  ['stopped', { label: text.runStopped, ...muted }],
  ['interrupted', { label: text.runInterrupted, ...muted }],
]);

export const runStatusPresentation = (status: string): RunStatusPresentation =>
  presentations.get(status) ?? { label: text.runUnknown, ...muted };

const unfinishedIcons = {
  running: <Icon name="loading" modifier="spin" size="sm" color="yellow" />,
  held: <Icon name="shield-check" size="sm" color="secondary" />,
  abandoned: <Icon name="close" size="sm" color="tertiary" />,
};

export function RunStatusIcon({
  status,
  unfinished,
}: {
  status: string;
  unfinished: keyof typeof unfinishedIcons;
}) {
  if (status === 'running') return unfinishedIcons[unfinished];
  if (status === 'done') return <Icon name="check" size="sm" color="green" />;
  return status === 'failed' && <Icon name="close" size="sm" color="red" />;
}
