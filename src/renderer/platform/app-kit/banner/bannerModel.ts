import type { IconName, IconVariant } from '../../ui-kit/icon/namedIcons.ts';

/** "progress" is for what is under way, such as a reconnection. */
export type KitSentiment = 'neutral' | 'progress' | 'info' | 'success' | 'warning' | 'danger';

export type KitDismiss =
  | { kind: 'none' }
  | { kind: 'close'; label: string }
  /** Disappears by itself, unless somebody is just reading it. */
  | { kind: 'timed'; label: string; durationMs: number };

export type KitBannerAction<Intent> =
  | {
      kind: 'button';
      emphasis: 'primary' | 'secondary' | 'link';
      label: string;
      intent: Intent;
      availability: 'ready' | 'busy' | 'disabled';
      /** Stands beside the button. */
      note?: string | null;
      noteTone?: 'error';
    }
  | { kind: 'note'; text: string };

/** A banner as a record, so that code without views can say what to show. */
export interface KitBannerModel<Intent = never> {
  tone: KitSentiment;
  /** "tone": the tone's own icon. */
  icon: { kind: 'tone' } | { kind: 'glyph'; name: IconName; variant?: IconVariant } | null;
  announce: 'alert' | 'status' | 'none';
  title: string;
  body?: string | null;
  actions?: readonly KitBannerAction<Intent>[];
  dismiss: KitDismiss;
}
