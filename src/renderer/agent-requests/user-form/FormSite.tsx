import { useEffect } from 'react';
import { SiteFavicon } from '../../chat/links/favicons.tsx';
import { useClient } from '../../client/useClient.tsx';
import { knownConnectorIcon } from '../../platform/brand-icons/knownConnectorIcon.ts';
import { ToolIcon } from '../../platform/brand-icons/ToolIcon.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';

interface SiteIconProps {
  site: URL;
  /** The host on which the Bot's browser really is. No other site is shown with a brand's own logo. */
  liveHost: string | undefined;
}

export function SiteIcon({ site, liveHost }: SiteIconProps) {
  const brand = liveHost === site.hostname ? knownConnectorIcon('', site.href) : undefined;
  return brand ? <ToolIcon {...brand} name={site.hostname} size={16} /> : <SiteMetadataIcon site={site} />;
}

function SiteMetadataIcon({ site }: { site: URL }) {
  const { linkMetadata } = useClient();
  // Only the site is asked for: the form's own address may be good for one visit.
  const url = `${site.origin}/`;
  useEffect(() => linkMetadata.loadText(url), [linkMetadata, url]);
  return <SiteFavicon url={url} size="sm" />;
}

/** Where the values go. The host counts as confirmed when the Bot's browser has it open. */
export function FormSite({ site, liveHost }: { site: URL; liveHost: string | undefined }) {
  const say = useTranslate();
  const host = site.hostname;
  return (
    <p className="tamb-request__text tamb-user-form__site">
      <SiteIcon site={site} liveHost={liveHost} />
      {say(liveHost === host ? text.forSite : text.forUnconfirmedSite, { host })}
    </p>
  );
}
