import type { GallerySection } from '../gallery/gallerySection.ts';
import { Row, Rows } from '../gallery/galleryRows.tsx';
import { builtinIconIds } from './builtinIcons.ts';
import { ToolIcon } from './ToolIcon.tsx';

/** As a blob, since drawings that come as data are refused. */
const picture = (content: string) => {
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="96" height="96" viewBox="0 0 24 24">${content}</svg>`;
  return URL.createObjectURL(new Blob([svg], { type: 'image/svg+xml' }));
};
const star = '<path fill="INK" d="M12 3l2.5 6.5L21 10l-5 4.3L17.5 21 12 17.3 6.5 21 8 14.3 3 10l6.5-.5z"/>';
const white = '<path fill="#fff" d="M8 8h8v8H8z"/>';
const logos = [
  star.replace('INK', '#222'),
  star.replace('INK', '#fff'),
  `<path fill="#0a66c2" d="M0 0h24v24H0z"/>${star.replace('INK', '#fff')}`,
  `<circle fill="#0a66c2" cx="12" cy="12" r="12"/>${white}`,
  `<path fill="#fff" d="M0 0h24v24H0z"/><rect fill="#c2330a" x="3" y="3" width="18" height="18" rx="4"/>${white}`,
  '<path fill="#333" fill-rule="evenodd" d="M1 1h22v22H1zM8 8v8h8V8z"/>',
  '<path fill="#7bafe9" d="M1 1h22v11H1z"/><path fill="#3fa266" d="M1 12h22v11H1z"/>',
].map(picture);

const section: GallerySection = {
  group: 'App kit',
  title: 'Icons of tools and connectors',
  Content: () => (
    <Rows>
      <Row label="logos">
        {[40, 24].map((size) =>
          logos.map((logo) => <ToolIcon key={logo + size} iconUrl={logo} name="Logo" size={size} />),
        )}
        <ToolIcon name="Weather" size={40} />
        <ToolIcon name="Weather" iconUrl="data:broken" size={24} />
        <ToolIcon name="Weather" size={40} frame="setup" />
        <ToolIcon name="Weather" size={40} frame="raised" />
      </Row>
      <Row label="built in">
        {[...builtinIconIds()].map((iconId) => (
          <span key={iconId} title={iconId}>
            <ToolIcon iconId={iconId} name={iconId} size={40} />
          </span>
        ))}
      </Row>
    </Rows>
  ),
};
export default section;
