import type { ReactNode } from 'react';
import './links.css';

export interface LinkMarkLayoutProps {
  mark: ReactNode;
  pageMark?: boolean;
  children: ReactNode;
}

export const LinkMarkLayout = ({ mark, pageMark = false, children }: LinkMarkLayoutProps) => (
  <span className="tamb-link-mark">
    <span className="tamb-link-mark__mark" aria-hidden data-page={pageMark || undefined}>
      {mark}
    </span>
    <span className="tamb-link-mark__label">{children}</span>
  </span>
);
