import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';

/** Tells apart things of one name. */
export const NameNumberLabel = ({ name, number }: { name: string; number: number }) =>
  useTranslate()(text.nameAndNumber, { name, number });
