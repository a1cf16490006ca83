import type { DrawDiagram } from '../../drawing.ts';
import { boxAt } from '../../geometry.ts';
import { ink, seriesColour, tintedSurface } from '../../palette.ts';
import { settingsOf } from '../../source/settings.ts';
import { readStatements } from '../../source/statements.ts';
import type { DiagramSource } from '../../source/syntaxError.ts';
import { type Content, circle, coordinates, path, rect } from '../../svgWriter.ts';
import { MINOR_SIZE } from '../../text/labels.ts';
import { STRONG } from '../../text/runs.ts';
import { writeSvgText } from '../../text/svgText.ts';

const AXIS_GAP = 18;
const PERIOD_GAP = 16;

function parseTimeline(source: DiagramSource) {
  const { body, title } = readStatements(source, { hasTitle: true });
  const periods: { section: string; name: string; events: string[] }[] = [];
  let section = '';
  for (const { text, error } of body) {
    const begun = /^section\s+(.+)/.exec(text)?.[1];
    // A colon without a blank behind it is part of a time or an address.
    const [name = '', ...events] = text.split(/:(?:\s|$)/).map((part) => part.trim());
    const last = periods.at(-1);
    if (begun) section = begun;
    else if (name) periods.push({ section, name, events });
    else if (last) last.events.push(...events);
    else throw error('Expecting a period');
  }
  return { title, periods };
}

/** From the top down, so that any number of periods fits a message's column. */
export const drawTimeline: DrawDiagram = (source, label) => {
  const { title, periods } = parseTimeline(source);
  const hasOneColour = settingsOf(source, 'timeline').disableMulticolor === true;
  const content: Content[] = [];
  const reach = { left: 0, right: 0 };
  let y = 0;
  let lastDot = 0;
  for (const [index, [section, own]] of [...Map.groupBy(periods, (period) => period.section)].entries()) {
    // Without sections, each period has a colour of its own.
    const colourOf = (place: number) => seriesColour(section || hasOneColour ? index : place);
    if (section) {
      const text = label(section, { size: MINOR_SIZE, style: STRONG, maxWidth: 300 });
      const half = text.width / 2 + 10;
      content.push(
        rect(boxAt(-half, y, 2 * half, text.height + 8), { rx: 12, ...tintedSurface(colourOf(0)) }),
        writeSvgText(text, -text.width / 2, y + 4),
      );
      Object.assign(reach, { left: Math.max(reach.left, half), right: Math.max(reach.right, half) });
      y += text.height + 8 + PERIOD_GAP;
    }
    for (const [place, period] of own.entries()) {
      const name = label(period.name, { style: STRONG, maxWidth: 150 });
      const events = label(period.events.join('\n'), { maxWidth: 360 });
      lastDot = y + name.lineHeight / 2;
      content.push(
        circle({ x: 0, y: lastDot }, 5, { fill: colourOf(place) }),
        writeSvgText(name, -AXIS_GAP - name.width, y),
        writeSvgText(events, AXIS_GAP, y, { fill: ink.muted }),
      );
      Object.assign(reach, {
        left: Math.max(reach.left, AXIS_GAP + name.width),
        right: Math.max(reach.right, AXIS_GAP + events.width),
      });
      y += Math.max(name.height, events.height) + PERIOD_GAP;
    }
  }
  return {
    title,
    content: [path(coordinates`M0 9V${lastDot}`, { stroke: ink.border, 'stroke-width': 1.5 }), content],
    bounds: boxAt(-reach.left, 0, reach.left + reach.right, Math.max(0, y - PERIOD_GAP)),
  };
};
