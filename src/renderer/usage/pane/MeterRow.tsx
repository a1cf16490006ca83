import type { ReactNode } from 'react';
import type { SettingsAnchorId } from '../../../foundation/deeplink/settingsAnchors.ts';
import { wholePercentUsed } from '../../../foundation/model/accounts/usedPercent.ts';
import { Message } from '../../platform/messages/Message.tsx';
import { useSettingsAnchor } from '../../settings-rows/SettingsFocusFrame.tsx';
import { text } from './messages.ts';
import { isFull, type Meter } from './model/meters.ts';
import './usagePane.css';

export interface MeterRowProps {
  anchorId: SettingsAnchorId;
  title: string;
  /** Null for a row that has only its title. */
  meter: Meter | null;
  figure?: 'percent-used' | 'value' | null;
  hint?: ReactNode;
}

const NEAR_PERCENT = 90;

export function MeterRow({ anchorId, title, meter, figure, hint }: MeterRowProps) {
  const anchor = useSettingsAnchor(anchorId);
  return (
    <div {...anchor} className="tamb-usage-meter" data-tone={toneOf(meter?.barPercent ?? null)}>
      <h3>{title}</h3>
      {meter?.resetLabel && <span className="tamb-usage-meter__reset">{meter.resetLabel}</span>}
      {meter && figure && <Figure figure={figure} meter={meter} />}
      {meter && !figure && <p>{meter.valueLabel}</p>}
      {meter && meter.barPercent !== null && (
        <UsageBar title={title} meter={meter} percent={meter.barPercent} />
      )}
      {hint && <p className="tamb-usage-meter__hint">{hint}</p>}
    </div>
  );
}

function toneOf(percent: number | null): 'yellow' | 'red' | undefined {
  if (percent === null || percent < NEAR_PERCENT) return undefined;
  return isFull(percent) ? 'red' : 'yellow';
}

function Figure({ figure, meter }: { figure: 'percent-used' | 'value'; meter: Meter }) {
  const { valueLabel, hasSpend } = meter;
  if (valueLabel.trim() === '') return null;
  if (figure === 'value')
    return (
      <p data-tamb-usage-meter-figure="" data-is-idle={hasSpend === false || undefined}>
        <strong>{valueLabel}</strong>
      </p>
    );
  return (
    <p data-tamb-weekly-usage-percent="">
      <Message id={text.percentUsed} values={{ percentLabel: valueLabel }} components={{ 0: <strong /> }} />
    </p>
  );
}

const UsageBar = ({ title, meter, percent }: { title: string; meter: Meter; percent: number }) => (
  <div
    className="tamb-usage-bar"
    role="progressbar"
    aria-label={title}
    aria-valuemin={0}
    aria-valuemax={100}
    aria-valuenow={wholePercentUsed(percent)}
    aria-valuetext={meter.valueLabel}
  >
    <span style={{ inlineSize: `${percent}%` }} />
  </div>
);
