import { useFadeIn } from './useFadeIn.ts';

export interface NumberFlowSymbolProps {
  text: string;
  /** New in the number. */
  entering: boolean;
}

export const NumberFlowSymbol = ({ text, entering }: NumberFlowSymbolProps) => (
  <span className="zellds-number-symbol" data-entering={useFadeIn(entering)}>
    {text}
  </span>
);
