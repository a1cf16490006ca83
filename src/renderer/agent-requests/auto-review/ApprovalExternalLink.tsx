import type { ReactNode } from 'react';

/** A link out of the app that doesn't tell the page where it was opened. */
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
