import { useLayoutEffect, useRef } from 'react';
import type { MarketplaceListing } from '../../../contracts/host/botContents.ts';
import { templateShareUrl } from '../../../foundation/deeplink/templateLinks.ts';
import { useBotTemplateImport } from '../../client/templates/useBotTemplate.ts';
import { KitDivider } from '../../platform/app-kit/surface/KitDivider.tsx';
import { KitSpinner } from '../../platform/app-kit/status/activity.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { DetailHero } from '../plugin-detail/frame.tsx';
import { text as detailText } from '../plugin-detail/messages.ts';
import { BotListingAvatar } from './ListingAvatar.tsx';
import { text } from './messages.ts';
import { TemplatePanel } from './TemplatePanel.tsx';
import { TemplateShareButton } from './TemplateShareButton.tsx';
import { VerifiedListingMark } from './VerifiedListingMark.tsx';

interface BotListingDetailProps {
  listing: MarketplaceListing;
  /** Makes a Bot from the template of this share id. */
  onAdd?: ((shareId: string) => void) | undefined;
}

/** A published Bot, and all that a copy of it would be made of. */
export function BotListingDetail({ listing, onAdd }: BotListingDetailProps) {
  const say = useTranslate();
  const { shareId, name, description, categories, creator } = listing;
  const { read, refresh } = useBotTemplateImport(shareId);
  const found = read.status === 'ready' ? read.value : undefined;
  const template =
    found?.kind === 'template' ? { ...found.view, instructions: found.instructions } : undefined;
  const title = useRef<HTMLHeadingElement>(null);
  useLayoutEffect(() => title.current?.focus({ preventScroll: true }), []);
  return (
    <article className="tamb-plugins-detail">
      <DetailHero
        icon={<BotListingAvatar listing={listing} sizePx={64} />}
        title={name}
        titleRef={title}
        badge={<VerifiedListingMark categories={categories} />}
        description={
          <>
            {description}
            {creator.name && (
              <KitText as="span" level="label" color="tertiary" className="tamb-listing-creator">
                {say(text.byCreator, { name: creator.name })}
              </KitText>
            )}
          </>
        }
        actions={
          template && (
            <>
              <TemplateShareButton shareUrl={templateShareUrl(shareId)} />
              {onAdd && (
                <Button
                  variant="primary"
                  size="lg"
                  aria-label={say(text.addNamed, { name })}
                  onClick={() => onAdd(shareId)}
                >
                  {say(text.add)}
                </Button>
              )}
            </>
          )
        }
      />
      <KitDivider className="tamb-listing-divider" />
      {template ? (
        <TemplatePanel template={template} />
      ) : found ? (
        <KitText as="p">{say(text.notShared)}</KitText>
      ) : read.status === 'loading' ? (
        <span role="status" aria-label={say(text.loading)}>
          <KitSpinner size="md" />
        </span>
      ) : (
        <KitText as="p" role="alert">
          {say(text.loadFailed)}{' '}
          <Button size="sm" onClick={refresh}>
            {say(detailText.retry)}
          </Button>
        </KitText>
      )}
    </article>
  );
}
