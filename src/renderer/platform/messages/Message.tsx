import type { ReactNode } from 'react';
import type { MessageValues } from '../../../foundation/messages/compiledMessage.ts';
import type { MessageId } from '../../../foundation/messages/defineMessages.ts';
import { type MessageComponents, placeElements } from './placeElements.ts';
import { useTexts } from './useTranslate.ts';

export interface MessageProps {
  id: MessageId;
  values?: MessageValues;
  /** The elements that the text's tags stand for: `{ 0: <b /> }` for `<0>…</0>`. */
  components?: MessageComponents;
}

/** A text with elements in it. */
export function Message({ id, values, components = {} }: MessageProps): ReactNode {
  return placeElements(useTexts().partsOf(id, values), components, id);
}
