import { HOSTILE_PAGE } from '../frames/hostilePage.ts';
import type { CanvasSource } from './canvases.ts';

const STYLE = `
h1 { font-size: 28px; font-weight: 600; margin-block: 12px 4px }
h2 { font-size: 14px; font-weight: 500; margin-block: 32px 12px }
p { color: var(--tamb-status) }
a { color: var(--tamb-accent) }
#root { max-width: 1056px }
.page { display: grid; grid-template-columns: repeat(auto-fit, minmax(min(100%, 380px), 1fr)); gap: 0 48px }
.beds { display: grid; grid-template-columns: repeat(4, 1fr); gap: 8px }
.bed { display: grid; align-items: end; min-height: 88px; padding: 10px; border: 0; border-radius: 8px; text-align: start;
  background: radial-gradient(circle, var(--tone) 2px, transparent 2.5px) 0 0 / 22px 22px, color-mix(in srgb, var(--tone) 22%, transparent) }
.bed[data-wide] { grid-column: span 2 }
.bed[aria-pressed="true"] { outline: 2px solid var(--tone) }
.row { display: grid; grid-template-columns: 100px 1fr; align-items: center; gap: 12px; min-height: 32px }
.time { position: relative; height: 14px; border-radius: 7px; background: color-mix(in srgb, var(--tamb-foreground) 5%, transparent) }
.time i { position: absolute; inset-block: 0; border-radius: 7px }
img { display: block; width: 100%; border-radius: 8px; margin-block: 8px }
.act { padding: 6px 12px; border: 0; border-radius: 8px; background: var(--tamb-accent); color: var(--tamb-background); cursor: pointer }
`;

const SCRIPT = `
const { data, asset, widgetId } = TambCanvas;
const tone = (color) => 'var(--tamb-bg-' + color + '-bright)';
const make = (name, props = {}, ...children) => { const node = Object.assign(document.createElement(name), props); node.append(...children); return node };
const beds = make('div', { className: 'beds' });
for (const [name, color, isWide] of data.beds) {
  const bed = make('button', { className: 'bed', onclick: () => bed.setAttribute('aria-pressed', bed.ariaPressed !== 'true') }, name);
  bed.style.setProperty('--tone', tone(color));
  bed.toggleAttribute('data-wide', isWide === true);
  beds.append(bed);
}
const times = data.times.map(([name, color, sow, pick]) => {
  const bar = (from, to, strength) => { const part = make('i'); part.style.cssText = 'left:' + from * 10 + '%;width:' + (to - from) * 10 + '%;background:color-mix(in srgb, ' + tone(color) + ' ' + strength + '%, transparent)'; return part };
  return make('div', { className: 'row' }, make('span', {}, name), make('div', { className: 'time' }, bar(...sow, 50), bar(...pick, 100)));
});
const rain = make('p');
const showRain = ({ rain: answer }) => { if (answer) rain.textContent = 'Rain this week: ' + answer.value + ' mm' };
showRain(data.sources);
TambCanvas.onData(showRain);
const picture = make('img', { alt: 'The field in June' });
asset('field.png').then((address) => { picture.src = address }, () => picture.remove());
const water = (label, tool) => make('button', { className: 'act', onclick: () => TambCanvas.runConnectorTool({ connector: 'garden', tool, arguments: { bed: 'Peas' }, result: { slot: 'watered', value: true } }) }, label);
document.querySelector('#root').append(...widgetId === 'beds' ? [beds] : [
  make('h1', {}, 'Allotment 2027'), make('p', {}, 'Twelve beds, planted so that nothing follows its own family.'),
  make('div', { className: 'page' },
    make('section', {}, make('h2', {}, 'Beds'), beds),
    make('section', {}, make('h2', {}, 'Sowing and picking'), ...times, rain, picture,
      water(data.slots?.watered ? 'Peas watered' : 'Water the peas', 'done'), ' ', water('Order seeds', 'unconfirmed'), ' ', make('a', { href: 'https://seeds.example/peas' }, 'Where the seeds come from')))]);
`;

const ALLOTMENT: CanvasSource = {
  title: 'Allotment 2027',
  script: SCRIPT,
  style: STYLE,
  data: {
    beds: [
      ['Garlic', 'magenta'],
      ['Broad beans', 'green'],
      ['Peas', 'green'],
      ['Tomatoes', 'red'],
      ['Potatoes', 'yellow', true],
      ['Squash', 'orange', true],
      ['Kale', 'cyan'],
      ['Beetroot', 'magenta'],
      ['Runner beans', 'green', true],
      ['Herbs', 'blue'],
      ['Strawberries', 'red', true],
      ['Rest', 'accent'],
    ],
    times: [
      ['Broad beans', 'green', [0, 1], [4, 6]],
      ['Peas', 'green', [1, 3], [4, 7]],
      ['Potatoes', 'yellow', [1, 2], [5, 7]],
      ['Beetroot', 'magenta', [2, 4], [5, 9]],
      ['Tomatoes', 'red', [0, 2], [5, 8]],
      ['Runner beans', 'green', [3, 5], [5, 8]],
      ['Kale', 'cyan', [3, 5], [8, 10]],
    ],
    sources: { rain: { value: 12, asOf: '2027-03-01T08:00:00.000Z', fresh: false } },
  },
};

const [, hostileMarkup = '', hostileScript = ''] =
  /^([\s\S]*)<script>([\s\S]*)<\/script>$/.exec(HOSTILE_PAGE) ?? [];

export const CANVAS_SAMPLES: Readonly<Record<string, CanvasSource>> = {
  garden: ALLOTMENT,
  '3d': {
    title: 'The shed',
    runtimes: ['three'],
    script: `
const scene = new THREE.Scene(), camera = new THREE.PerspectiveCamera(45, innerWidth / innerHeight, 0.1, 100);
camera.position.z = 4;
const shed = new THREE.Mesh(new THREE.BoxGeometry(1, 1, 1.6), new THREE.MeshNormalMaterial());
scene.add(shed);
const renderer = new THREE.WebGLRenderer({ antialias: true, alpha: true });
renderer.setSize(innerWidth - 80, innerHeight - 80);
renderer.setAnimationLoop((ms) => { shed.rotation.set(0.4, ms / 2000, 0); renderer.render(scene, camera) });
document.querySelector('#root').append(renderer.domElement);`,
  },
  broken: { title: 'Rainfall', script: 'drawRain(weeks)' },
  hostile: {
    title: 'A stranger’s page',
    script: `setTimeout(() => document.write('All mine'), 500);\ndocument.querySelector('#root').innerHTML = ${JSON.stringify(hostileMarkup)};\n${hostileScript}`,
  },
};
