import type { ReactNode } from 'react';

/** Leads out of the app, and tells the page there nothing of where it was opened. */
export const ApprovalExternalLink = ({ href, children }: { href: string; children: ReactNode }) => (
  <a className="tamb-approval__link" href={href} target="_blank" rel="noopener noreferrer">
    {children}
  </a>
);

/** The value as an address, if it is one and nothing else. */
export function webAddressOf(value: string): string | undefined {
  const url = /^https?:\/\/\S+$/.test(value) ? URL.parse(value) : null;
  return url && !url.username && !url.password ? url.href : undefined;
}
