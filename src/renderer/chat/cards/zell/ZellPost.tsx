import type { SocialPost } from '../../../../card-formats/zell/zell.ts';
import { zellPostUrlOf, zellProfileUrlOf } from '../../../../foundation/model/links/zellLinks.ts';
import { KitRoundIconButton } from '../../../platform/app-kit/buttons/KitRoundIconButton.tsx';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import { useDestinationHintHandlers } from '../../links/destinationHint.tsx';
import { shownTextOf } from './zellFacts.ts';
import { ZellLogoMark } from '../images/ZellMarks.tsx';
import { CardFooter, CardFrame, CardLine, CardSection } from '../kit/CardFrame.tsx';
import { CardLinkButton } from '../kit/CardLinkButton.tsx';
import { CardPicture } from '../kit/CardPicture.tsx';
import { text } from './messages.ts';
import { type TextSegment, textSegmentsOf } from './zellSegments.ts';
import { useZellFormats } from './zellFormats.ts';
import { ZellLink } from './ZellLink.tsx';
import { ZellProfileHover } from './ZellProfile.tsx';
import { ZellAvatar, ZellHandle, ZellIdentity, ZellNameLine } from './ZellUser.tsx';

const METRICS = [
  ['replies', 'chat-bubble'],
  ['reposts', 'sync'],
  ['likes', 'heart'],
  ['views', 'chart-bars'],
] as const;

/** Far more than the lines of a post show. */
const MOST_CHARACTERS = 2500;

export function ZellPost({ post }: { post: SocialPost }) {
  const say = useTranslate();
  const formats = useZellFormats();
  const { author, createdAtMs, metrics, quoted, linkPreview } = post;
  const words = shownTextOf(post).slice(0, MOST_CHARACTERS);
  return (
    <CardFrame label={say(text.postBy, { name: author.name })} data-zell-card="post">
      <CardSection>
        <div className="tamb-zell-head">
          <ZellIdentity
            user={author}
            note={createdAtMs === undefined ? undefined : formats.posted(createdAtMs)}
          />
          <ZellLogoMark sizePx={16} />
        </div>
        {words && (
          <p className="tamb-zell-text" data-as="post" dir="auto">
            {textSegmentsOf(words, post.links).map((segment, index) => (
              <ZellTextSegment key={index} segment={segment} />
            ))}
          </p>
        )}
        <ZellMediaGrid media={post.media} />
        {linkPreview && <ZellLinkPreview preview={linkPreview} />}
        {quoted && <ZellQuotedPost post={quoted} />}
      </CardSection>
      <CardFooter>
        <KitText className="tamb-zell-line tamb-zell-metrics" level="label" color="tertiary" numeric>
          {METRICS.map(([name, icon]) => {
            if (metrics?.[name] === undefined) return null;
            const [count, isOwn] = [formats.count(metrics[name]), name === 'likes' && post.liked];
            return (
              <span
                key={name}
                className="tamb-zell-fact"
                role="img"
                aria-label={say(text[name], { count })}
                data-own={isOwn || undefined}
              >
                <Icon name={icon} variant={isOwn ? 'filled' : 'outline'} size="sm" />
                {count}
              </span>
            );
          })}
        </KitText>
        <CardLinkButton url={zellPostUrlOf(author.username, post.id)}>{say(text.viewOnZell)}</CardLinkButton>
      </CardFooter>
    </CardFrame>
  );
}

function ZellTextSegment({ segment }: { segment: TextSegment }) {
  const hint = useDestinationHintHandlers(segment.kind === 'link' ? segment.url : undefined);
  if (segment.kind === 'text') return segment.text;
  if (segment.kind === 'link')
    return (
      <ZellLink url={segment.url} {...hint}>
        {segment.label}
      </ZellLink>
    );
  return (
    <ZellProfileHover username={segment.username}>
      <ZellLink url={zellProfileUrlOf(segment.username)} dir="ltr">
        @{segment.username}
      </ZellLink>
    </ZellProfileHover>
  );
}

export function ZellQuotedPost({ post }: { post: SocialPost }) {
  const { author } = post;
  const handle = (
    <CardLine>
      <ZellHandle user={author} />
    </CardLine>
  );
  return (
    <ZellLink className="tamb-zell-quote" url={zellPostUrlOf(author.username, post.id)}>
      <span className="tamb-zell-line" data-gap="sm">
        <ZellAvatar user={author} sizePx={16} />
        <ZellNameLine user={author} trailing={handle} />
      </span>
      <span className="tamb-zell-text" data-as="quoted" dir="auto">
        {shownTextOf(post).slice(0, MOST_CHARACTERS)}
      </span>
    </ZellLink>
  );
}

const ZellLinkPreview = ({ preview }: { preview: NonNullable<SocialPost['linkPreview']> }) => (
  <ZellLink
    className="tamb-zell-link-preview"
    url={preview.url}
    {...useDestinationHintHandlers(preview.url)}
    data-zell-link-preview
  >
    {preview.imageUrl && <CardPicture url={preview.imageUrl} size="fill" />}
    <span className="tamb-card__text">
      <CardLine>{preview.domain}</CardLine>
      <KitText weight="semibold" truncate>
        <bdi>{preview.title}</bdi>
      </KitText>
    </span>
  </ZellLink>
);

export function ZellMediaGrid({
  media,
  onRemove,
}: {
  media: SocialPost['media'];
  onRemove?: ((url: string) => void) | null;
}) {
  const say = useTranslate();
  if (!media?.length) return null;
  return (
    <div className="tamb-zell-media">
      {media.map(({ url, alt }, index) => (
        <div key={`${index}:${url}`}>
          <CardPicture url={url} alt={alt ?? ''} size="fill" />
          {onRemove && (
            <KitRoundIconButton
              data-zell-media-remove
              // After a removal, the next photo's button lies under the pointer, and to the user it is the same button.
              data-toggles="photo"
              icon="close"
              size="compact"
              aria-label={say(text.removePhoto)}
              onClick={() => onRemove(url)}
            />
          )}
        </div>
      ))}
    </div>
  );
}
