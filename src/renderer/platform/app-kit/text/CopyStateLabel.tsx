import { useTranslate } from '../../messages/useTranslate.ts';
import { text } from '../messages.ts';
import { KitLabelSwap, type KitLabelSwapProps } from './KitLabelSwap.tsx';

export interface CopyStateLabelProps extends Pick<KitLabelSwapProps<string>, 'align'> {
  isCopied: boolean;
}

/** The words on a button that copies a link. */
export function CopyStateLabel({ align, isCopied }: CopyStateLabelProps) {
  const say = useTranslate();
  const labels = { idle: say(text.copyLink), copied: say(text.copied) };
  return <KitLabelSwap active={isCopied ? 'copied' : 'idle'} align={align} labels={labels} />;
}
