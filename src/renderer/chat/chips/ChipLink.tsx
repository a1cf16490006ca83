import { LinkAnchor, type LinkAnchorProps } from '../links/LinkAnchor.tsx';
import { LinkFavicon } from '../links/LinkFavicon.tsx';
import { LinkMarkLayout } from '../links/LinkMarkLayout.tsx';
import type { LinkChip } from './classifyChipLink.ts';

export const ChipLink = ({ chip, ...anchor }: Omit<LinkAnchorProps, 'children'> & { chip: LinkChip }) => (
  <LinkAnchor {...anchor} anchorStyle={chip.kind}>
    <CitationChipBody chip={chip} href={anchor.href} />
  </LinkAnchor>
);

const CitationChipBody = ({ chip, href }: { chip: LinkChip; href: string }) =>
  chip.kind === 'citation' ? (
    chip.ordinal
  ) : (
    <LinkMarkLayout mark={<LinkFavicon href={href} />}>
      {chip.name} <small>{chip.ticker}</small>
    </LinkMarkLayout>
  );
