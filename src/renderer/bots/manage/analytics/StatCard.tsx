import type { ReactNode } from 'react';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import './analytics.css';

interface StatCardProps {
  title: string;
  trailing?: ReactNode;
  value: ReactNode;
  caption: string;
  /** The chart. */
  children: ReactNode;
}

export const StatCard = ({ title, trailing, value, caption, children }: StatCardProps) => (
  <div className="tamb-stat-card">
    <KitText as="div" level="body2" color="secondary" className="tamb-stat-card__title">
      {title}
      {trailing}
    </KitText>
    <strong>{value}</strong>
    <KitText level="label" color="tertiary">
      {caption}
    </KitText>
    {children}
  </div>
);
