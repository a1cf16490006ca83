import type { ReactNode } from 'react';
import { isOutsideLink } from '../../chat/links/linkTargets.ts';
import { builtinIcon } from '../../platform/brand-icons/builtinIcons.ts';
import { ToolIcon } from '../../platform/brand-icons/ToolIcon.tsx';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import type { LinkLead, Links, Row, Video } from './fenceData.ts';
import { usePictureSource } from './pictureSources.ts';
import './blocks.css';

/** If the app doesn't open the address outside, the content is drawn without a link. */
function OutsideLink({
  href,
  title,
  className,
  children,
}: {
  href?: string | undefined;
  title: string;
  className?: string | undefined;
  children: ReactNode;
}) {
  if (!isOutsideLink(href)) return <span {...{ title, className }}>{children}</span>;
  return (
    <a {...{ href, title, className }} target="_blank" rel="noopener noreferrer">
      {children}
    </a>
  );
}

export function VideoBlock({ href, src, alt = '', duration, caption }: Video) {
  const source = usePictureSource(src);
  return (
    <figure className="tamb-data-video" data-document-block="video">
      <OutsideLink href={href} title={alt}>
        {source && <img src={source} alt={alt} draggable={false} />}
        <span className="tamb-data-video__badge">
          <Icon name="play" variant="filled" size="lg" />
        </span>
        {duration && <b>{duration}</b>}
      </OutsideLink>
      {caption && <figcaption>{caption}</figcaption>}
    </figure>
  );
}

function Lead({ lead }: { lead: LinkLead }) {
  const source = usePictureSource(lead.kind === 'thumb' ? lead.src : '');
  if (lead.kind === 'brand' && builtinIcon(lead.brand))
    return <ToolIcon iconId={lead.brand} name={lead.brand} size={32} />;
  return (
    <span className="tamb-data-links__lead" aria-hidden>
      {source ? <img src={source} alt="" draggable={false} /> : '↗'}
    </span>
  );
}

export const LinksBlock = ({ links, isNumbered }: Links) => (
  <div className="tamb-data-links" data-document-block="links">
    {links.map(({ href, title, site, date, lead }, index) => (
      <OutsideLink
        key={index}
        {...{ href, title }}
        className={lead && !isNumbered ? 'tamb-data-links__led' : undefined}
      >
        {isNumbered && <span className="tamb-data-links__number">{index + 1}</span>}
        {lead && <Lead lead={lead} />}
        <span className="tamb-data-links__words">
          <b>{title}</b>
          <small>{[site, date].filter(Boolean).join(' · ')}</small>
        </span>
        <Icon name="arrow-right-up" size="sm" />
      </OutsideLink>
    ))}
  </div>
);

const TONES = ['red', 'green', 'yellow', 'blue', 'orange', 'magenta', 'purple', 'cyan'];
const toneColor = (tone: string | undefined) =>
  tone && TONES.includes(tone) ? `var(--mivren-text-${tone}-primary)` : undefined;

export function RowsBlock({ rows }: { rows: readonly Row[] }) {
  const longest = Math.max(0, ...rows.map(({ lead = '' }) => lead.length));
  const lead = longest === 0 ? '' : longest > 2 ? '48px ' : '18px ';
  return (
    <div
      className="tamb-data-rows"
      data-document-block="rows"
      style={{ gridTemplateColumns: `${lead}minmax(0, 1fr) fit-content(40%)` }}
    >
      {rows.map((row, index) => (
        <div key={index}>
          {longest > 0 && <span className="tamb-data-rows__lead">{row.lead}</span>}
          <span className="tamb-data-rows__words">
            {row.title}
            {row.status && <b style={{ color: toneColor(row.status.tone) }}> · {row.status.label}</b>}
            {row.detail && <small>{row.detail}</small>}
          </span>
          <span className="tamb-data-rows__meta">{row.meta}</span>
        </div>
      ))}
    </div>
  );
}
