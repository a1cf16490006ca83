import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';

/** Tells files with the same name apart. */
export const NameNumberLabel = ({ name, number }: { name: string; number: number }) =>
  useTranslate()(text.nameAndNumber, { name, number });
