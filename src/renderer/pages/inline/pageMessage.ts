import type { SendMessageEntry } from '../../../card-formats/transcriptEntry.ts';
import { type CanvasLocator, canvasLocator } from '../../../contracts/host/pages.ts';
import { isUnknownRecord } from '../../../foundation/validate/records.ts';

/** A page that a message leads to, or a part of one that the message itself shows. */
export interface PageMessage {
  kind: 'link' | 'widget';
  locator: CanvasLocator;
  label: string;
  /** The part of the canvas that is shown alone. */
  widgetId: string | null;
}

const isToken = (value: unknown): value is string => typeof value === 'string' && /^[\w-]{1,64}$/.test(value);

export function pageMessageOf({ message }: Pick<SendMessageEntry, 'message'>): PageMessage | null {
  const kind = message.link ? 'link' : 'widget';
  const page = message.link ?? message.target;
  const locator = isUnknownRecord(page) ? canvasLocator.check(page.locator, []) : null;
  if (!isUnknownRecord(page) || !locator?.ok) return null;
  const label = kind === 'link' ? page.label : message.label;
  return {
    kind,
    locator: locator.value,
    label: typeof label === 'string' ? label.trim() : '',
    widgetId: kind === 'widget' && isToken(page.widgetId) ? page.widgetId : null,
  };
}
