import { useEffect, useMemo, useState } from 'react';
import { shortWebAddress } from '../../../foundation/model/links/webAddress.ts';
import { textStartOf, titleOfDocument } from '../../../foundation/model/documents/documentTitle.ts';
import { markdownToPlainText } from '../../../foundation/plain-text/plainText.ts';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { type ExcerptRequest, excerptKeyOf } from '../../client/library/excerpts.ts';
import { useStoreRead } from '../../client/reads/useStoreRead.ts';
import { useClient } from '../../client/useClient.tsx';
import { CardPicture } from '../../chat/cards/kit/CardPicture.tsx';
import { FileTileGlyph } from '../../chat/links/LinkTile.tsx';
import { preferStandIn, useShownMedia } from '../../media/resolution/useShownMedia.ts';
import { MediaPicture, useTileRendition } from '../../media/tiles/MediaImageView.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { text } from './messages.ts';

const CARD_WIDTH_PX = 280;
/** More than the card has room for. */
const MOST_CHARACTERS = 280;

const Frame = ({ children }: { children: React.ReactNode }) => (
  <div className="tamb-library-preview__picture" aria-hidden>
    {children}
  </div>
);

function NoPicture({ isMissing }: { isMissing: boolean }) {
  const say = useTranslate();
  return (
    <span className="tamb-library-preview__none">
      <FileTileGlyph name={isMissing ? 'image' : 'cloud-off'} />
      <KitText level="label" color="tertiary">
        {say(isMissing ? text.missing : text.unavailable)}
      </KitText>
    </span>
  );
}

/** A picture, or a film's first frame. */
export function VisualBody({ source, isFilm }: { source: string; isFilm: boolean }) {
  const shown = preferStandIn(useShownMedia(source, useTileRendition(isFilm ? undefined : CARD_WIDTH_PX)));
  if (shown.phase === 'failed')
    return (
      <Frame>
        <NoPicture isMissing={shown.isMissing || shown.isUnreadable} />
      </Frame>
    );
  return (
    <Frame>
      <MediaPicture shown={shown} />
      {isFilm && <Icon name="play" variant="filled" size={28} />}
    </Frame>
  );
}

export const PictureBody = ({ url }: { url: string }) => (
  <Frame>
    <CardPicture url={url} alt="" icon="globe" size="fill" />
  </Frame>
);

/** What the page says of itself, else where the link leads. */
export function LinkBody({ url }: { url: string }) {
  const { linkMetadata } = useClient();
  const state = useStore(linkMetadata.stateFor(url, 'source'));
  const [brokenSrc, setBrokenSrc] = useState<string | null>(null);
  useEffect(() => linkMetadata.load(url, 'source'), [linkMetadata, url]);
  const preview = shownValue(state);
  const src = preview?.imageDataUrl !== brokenSrc && preview?.imageDataUrl;
  const isAwaited = state.status === 'loading' && preview !== undefined;
  return (
    <>
      {(src || isAwaited) && (
        <span className="tamb-library-preview__link" aria-hidden>
          {src && <img src={src} alt="" draggable={false} onError={() => setBrokenSrc(src)} />}
        </span>
      )}
      <KitText as="p" level="label" color="secondary" dir="auto" data-library-preview-body="link">
        {preview?.description?.trim() || shortWebAddress(url)}
      </KitText>
    </>
  );
}

const FENCED = /^(`{3,})[^`\n]*\n[\s\S]*?^\1`*$/gm;

/**
 * How a text begins, without what the card already says or nobody reads: the title, settings, comments, data and code.
 */
function beginningOf(source: string): string {
  const words = source
    .slice(textStartOf(source))
    .replaceAll(/<!--[\s\S]*?-->/g, '')
    .replaceAll(FENCED, '');
  const { text: plain } = markdownToPlainText(words, MOST_CHARACTERS);
  const title = titleOfDocument(source);
  return (title && plain.startsWith(title) ? plain.slice(title.length) : plain).trim();
}

const EXCERPT = { name: 'library-excerpt', copy: text.unavailable };

/** How a text begins. */
export function ExcerptBody({ request }: { request: ExcerptRequest }) {
  const say = useTranslate();
  const { libraryExcerpts } = useClient();
  const key = excerptKeyOf(request);
  const snapshots = useMemo(() => libraryExcerpts.snapshotsFor(key), [libraryExcerpts, key]);
  const read = useStoreRead(EXCERPT, snapshots, () => libraryExcerpts.refresh(key));
  useEffect(() => {
    libraryExcerpts.load(request);
    // oxlint-disable-next-line react-hooks/exhaustive-deps -- the key changes whenever the request does
  }, [libraryExcerpts, key]);
  const note = (words: string) => (
    <KitText as="p" level="label" color="tertiary">
      {words}
    </KitText>
  );
  return read.inline({
    loading: null,
    empty: note(say(text.missing)),
    unavailable: note(say(text.unavailable)),
    value: (source) => (
      <KitText as="p" level="label" color="secondary" dir="auto" data-library-preview-body="excerpt">
        {beginningOf(source)}
      </KitText>
    ),
  });
}
