import type { MascotAppearance, SolidSprite } from '../model.ts';
import { drawing, element, type SvgElement } from './element.ts';
import { bodyFill, radialFill } from './fills.ts';

/** The drawing of a solid body. */
export function solidDocument(
  sprite: SolidSprite,
  appearance: MascotAppearance,
  id: string,
  displaySize: number,
): SvgElement {
  const side = sprite.sprite;
  const ids = {
    body: `${id}-body`,
    holes: `${id}-holes`,
    inside: `${id}-inside`,
    solid: `${id}-solid`,
    glow: `${id}-glow`,
  };
  const mask = (maskId: string, children: readonly SvgElement[]) =>
    element(
      'mask',
      { id: maskId, maskUnits: 'userSpaceOnUse', x: 0, y: 0, width: side, height: side },
      children,
    );
  const paths = (texts: readonly string[], fill?: string) =>
    texts.map((d) => element('path', fill === undefined ? { d } : { d, fill }));
  const bodyCopy = (attributes: SvgElement['attributes']) =>
    element('use', { href: `#${ids.body}`, ...attributes });

  const definitions = [element('g', { id: ids.body }, paths(sprite.body))];
  const hasEyes = sprite.eyes.length > 0;
  let masked: SvgElement['attributes'] = {};
  const paintedEyes: SvgElement[] = [];
  if (hasEyes && sprite.eyeFill === null) {
    const everything = element('rect', { width: side, height: side, fill: '#fff' });
    definitions.push(mask(ids.holes, [everything, ...paths(sprite.eyes, '#000')]));
    masked = { mask: `url(#${ids.holes})` };
  } else if (hasEyes && sprite.eyeFill !== null) {
    definitions.push(mask(ids.inside, [bodyCopy({ fill: '#fff' })]));
    paintedEyes.push(element('g', { mask: `url(#${ids.inside})` }, paths(sprite.eyes, sprite.eyeFill)));
  }

  const body = () => {
    if (sprite.proof) {
      definitions.push(element('clipPath', { id: ids.solid }, paths(sprite.body)));
      const faces = sprite.proof.faces.map(({ d, fill }) => element('path', { d, fill }));
      return element('g', { 'clip-path': `url(#${ids.solid})`, ...masked }, [
        bodyCopy({ fill: sprite.proof.baseFill }),
        ...faces,
      ]);
    }
    if (typeof sprite.bodyFill !== 'string') {
      definitions.push(radialFill(ids.glow, sprite.bodyFill));
      return bodyCopy({ fill: `url(#${ids.glow})`, ...masked });
    }
    const { fill, definitions: light } = bodyFill(id, appearance);
    definitions.push(...light);
    return bodyCopy({ fill, ...masked });
  };

  const layers = [body(), ...paintedEyes, ...sprite.stem.map(({ d, fill }) => element('path', { d, fill }))];
  return drawing(sprite.size, id, displaySize, [
    element('defs', {}, definitions),
    element('g', { transform: sprite.transform }, layers),
  ]);
}
