import { type Ref, useEffect, useState } from 'react';
import { useFeatureGate, useLogGateExposure } from '../../../client/experiments/featureGates.ts';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import { text } from './messages.ts';
import './unread.css';

interface PillActions {
  onJump(): void;
  onDismiss(): void;
  rootRef?: Ref<HTMLDivElement>;
}

interface PillPlace {
  /** `up` stands at the top of the conversation, `down` above the dock. */
  direction: 'up' | 'down';
  dockInsetPx?: number;
}

interface PillProps extends PillActions, PillPlace {
  className: string;
  icon: 'arrow-up' | 'arrow-down' | 'bell';
  label: string;
  dismissLabel: string;
}

const Pill = ({
  className,
  direction,
  dockInsetPx = 0,
  icon,
  label,
  dismissLabel,
  onJump,
  onDismiss,
  rootRef,
}: PillProps) => (
  <div
    ref={rootRef}
    className={`tamb-transcript-pill ${className}`}
    data-direction={direction}
    style={{ marginBottom: dockInsetPx }}
  >
    <button type="button" className={`${className}__jump`} onClick={onJump}>
      <Icon name={icon} size="sm" />
      {label}
    </button>
    <button type="button" aria-label={dismissLabel} onClick={onDismiss}>
      <Icon name="x" size="xs" />
    </button>
  </div>
);

interface NewMessagesPillProps extends PillActions, PillPlace {
  /** Null when it can't be told, since they reach back further than what is loaded. */
  count: number | null;
}

export function NewMessagesPill({ count, ...pill }: NewMessagesPillProps) {
  const say = useTranslate();
  return (
    <Pill
      {...pill}
      className="tamb-new-messages-pill"
      icon={pill.direction === 'up' ? 'arrow-up' : 'arrow-down'}
      label={count === null ? say(text.newMessages) : say(text.newCount, { count })}
      dismissLabel={say(text.dismissNew)}
    />
  );
}

export function AttentionPill({ count, ...pill }: PillActions & { count: number }) {
  const say = useTranslate();
  return (
    <Pill
      {...pill}
      className="tamb-attention-pill"
      direction="up"
      icon="bell"
      label={say(text.attention, { count })}
      dismissLabel={say(text.dismiss)}
    />
  );
}

const ATTENTION_GATE = 'orvo_bot_attention_pill';

export interface AttentionInputs {
  /** The entries that wait for the user and are out of view, oldest first. */
  entryIds: readonly string[];
  isCovered: boolean;
  onJump(entryId: string): void;
}

/** Null while the pill has nothing to say. Once dismissed, it comes back with the next new entry. */
export function useAttentionItems({ entryIds, isCovered, onJump }: AttentionInputs) {
  const [dismissed, setDismissed] = useState<ReadonlySet<string>>(new Set());
  const isOn = useFeatureGate(ATTENTION_GATE);
  const logExposure = useLogGateExposure();
  const wouldShow = !isCovered && entryIds.some((id) => !dismissed.has(id));
  useEffect(() => {
    if (wouldShow) logExposure(ATTENTION_GATE);
  }, [wouldShow, logExposure]);
  const newest = entryIds.at(-1);
  if (!wouldShow || !isOn || newest === undefined) return null;
  return {
    count: entryIds.length,
    jump: () => onJump(newest),
    dismiss: () => setDismissed(new Set(entryIds)),
  };
}
