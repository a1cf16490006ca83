import type { ReactNode } from 'react';
import { BotMascot } from '../../platform/mascot/BotMascot.tsx';
import { themeInk } from '../../platform/mascot/design/colors.ts';

interface EmptyPageProps {
  title: string;
  hint: string;
  children?: ReactNode;
}

export const EmptyPage = ({ title, hint, children }: EmptyPageProps) => (
  <div className="tamb-marketplace__empty" role="status">
    <BotMascot body="flower" appearance={{ ink: themeInk('purple'), cutout: false }} size={48} isStatic />
    <b>{title}</b>
    <p>{hint}</p>
    {children}
  </div>
);
