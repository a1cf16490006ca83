import { unreachable } from '../../../../foundation/errors/unreachable.ts';
import { shortWebAddress } from '../../../../foundation/model/links/webAddress.ts';
import { markdownToPlainText } from '../../../../foundation/plain-text/plainText.ts';
import { cutWithEllipsis } from '../../../../foundation/plain-text/textStart.ts';
import type { MediaImageViewProps } from '../../../media/tiles/MediaImageView.tsx';
import { lazyModule } from '../../../platform/lazyModule.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import { fileNameOfUrl } from '../../rows/entryAttachments.ts';
import { text } from './messages.ts';
import { cardNameOf } from './cardNames.ts';
import type { ReplyPreview } from './replyPreview.ts';
import './replyQuote.css';

/** `card` stands in the composer, `pill` above a message. */
export type ReplyQuoteVariant = 'card' | 'pill';

export interface ReplyQuoteBodyProps {
  preview: ReplyPreview;
  variant: ReplyQuoteVariant;
}

type PropsOf<Kind> = Omit<ReplyPreview & { kind: Kind }, 'kind'> & { variant: ReplyQuoteVariant };

const MediaImageView = lazyModule(
  () => import('../../../media/tiles/MediaImageView.tsx'),
).component<MediaImageViewProps>((module) => module.MediaImageView);

const THUMB_PX = 16;
const MOST_CHARACTERS = { card: 160, pill: 80 };
/** Markup may make up most of a message's beginning. */
const MOST_SOURCE_CHARACTERS = 2000;

export const ReplyQuoteBody = (props: ReplyQuoteBodyProps) => (
  <>
    {props.variant === 'card' && (
      <Icon name="arrow-u-up-right" size="xs" className="tamb-reply-quote__lead" />
    )}
    <ReplyPreviewContent {...props} />
  </>
);

export function ReplyPreviewContent({ preview, variant }: ReplyQuoteBodyProps) {
  switch (preview.kind) {
    case 'user-text':
    case 'assistant-text':
      return <ReplyQuoteText text={preview.text} variant={variant} />;
    case 'image':
      return <ReplyQuoteImage url={preview.url} />;
    case 'file':
      return <ReplyQuoteFile url={preview.url} name={preview.name} variant={variant} />;
    case 'link':
      return <ReplyQuoteLink url={preview.url} variant={variant} />;
    case 'card':
      return <ReplyQuoteCard type={preview.type} title={preview.title} variant={variant} />;
    case 'missing':
      return <ReplyQuoteMissing variant={variant} />;
    default:
      return unreachable(preview);
  }
}

const Label = ({ words, variant }: { words: string; variant: ReplyQuoteVariant }) => (
  <span className="tamb-reply-quote__label" dir="auto">
    {cutWithEllipsis(words, MOST_CHARACTERS[variant])}
  </span>
);

function ReplyQuoteText({ text: markdown, variant }: PropsOf<'user-text'>) {
  const say = useTranslate();
  const words = markdownToPlainText(markdown, MOST_SOURCE_CHARACTERS).text.trim();
  return <Label words={words || say(text.empty)} variant={variant} />;
}

function ReplyQuoteImage({ url }: { url: string }) {
  const say = useTranslate();
  return (
    <>
      <span className="tamb-reply-quote__thumb" aria-hidden>
        <MediaImageView source={url} sizePx={THUMB_PX} />
      </span>
      <span className="tamb-reply-quote__label">{say(text.photo)}</span>
    </>
  );
}

const ReplyQuoteFile = ({ url, name, variant }: PropsOf<'file'>) => (
  <>
    <Icon name="file" size="sm" className="tamb-reply-quote__icon" />
    <Label words={name || fileNameOfUrl(url)} variant={variant} />
  </>
);

const ReplyQuoteLink = ({ url, variant }: PropsOf<'link'>) => (
  <>
    <Icon name="link" size="sm" className="tamb-reply-quote__icon" />
    <Label words={shortWebAddress(url)} variant={variant} />
  </>
);

function ReplyQuoteCard({ type, title, variant }: PropsOf<'card'>) {
  const say = useTranslate();
  return <Label words={title ?? say(cardNameOf(type))} variant={variant} />;
}

function ReplyQuoteMissing({ variant }: { variant: ReplyQuoteVariant }) {
  const say = useTranslate();
  return (
    <span className="tamb-reply-quote__label" data-missing>
      {say(variant === 'pill' ? text.unavailable : text.deleted)}
    </span>
  );
}
