import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';
import './rebuildProgress.css';

export function ComputerProgressBar({ value }: { value: number }) {
  const percent = Math.round(Math.min(1, Math.max(0, value)) * 100);
  return (
    <div className="tamb-agent-computer-progress-bar">
      <progress max={100} value={percent} aria-label={useTranslate()(text.progress)} />
      <span aria-hidden>{percent}%</span>
    </div>
  );
}
