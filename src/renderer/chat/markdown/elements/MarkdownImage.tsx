import { useContext, useState } from 'react';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import { LinkAnchor } from '../../links/LinkAnchor.tsx';
import { LinkMarkLayout } from '../../links/LinkMarkLayout.tsx';
import { isOutsideLink } from '../../links/linkTargets.ts';
import { TrustedSourceContext } from '../markdownContext.tsx';
import { text } from '../messages.ts';
import './markdownImage.css';
import type { NodeProps } from './nodeProps.ts';

/**
 * Only the app's own media is shown. An image on the web is a link: loading it unasked would hand its address,
 * and whatever a Bot was talked into writing there, to a stranger.
 */
export function MarkdownImage({
  node,
  src,
  alt,
}: NodeProps & { src?: string | undefined; alt?: string | undefined }) {
  const say = useTranslate();
  const isTrusted = useContext(TrustedSourceContext);
  const [failedSrc, setFailedSrc] = useState<string>();
  if (isTrusted && src?.startsWith('tamb-media:') && src !== failedSrc)
    return <img src={src} alt={alt ?? ''} loading="lazy" onError={() => setFailedSrc(src)} />;

  const label = (
    <LinkMarkLayout mark={<Icon name="image" size={14} />}>{alt || say(text.image)}</LinkMarkLayout>
  );
  const isInLink = node?.data?.context?.parentTag === 'a';
  return isOutsideLink(src) && !isInLink ? <LinkAnchor href={src}>{label}</LinkAnchor> : label;
}
