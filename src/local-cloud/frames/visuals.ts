import type { Script } from '../scripted-bot/turn.ts';
import { HOSTILE_PAGE } from './hostilePage.ts';

interface Visual {
  title: string;
  summary: string;
  channel?: string;
  fragment: { html: string; runtimes: string[] };
}

const visual = (title: string, summary: string, html: string, runtimes: string[] = []): Visual => ({
  title,
  summary,
  fragment: { html, runtimes },
});

const HARVEST = `<p class="who" style="display:flex;gap:8px;margin:0 0 12px"></p><svg style="display:block;width:100%;overflow:visible"></svg>
<script>
const months = ['May', 'June', 'July', 'August', 'September'];
const harvest = { Beans: [2, 5, 9, 12, 7], Tomatoes: [0, 3, 11, 18, 13], Courgettes: [1, 8, 14, 10, 4] };
let shown = TambViz.state ?? 'Tomatoes';
const svg = d3.select('svg');
const buttons = d3.select('.who').selectAll('button').data(Object.keys(harvest)).join('button').text((name) => name)
  .attr('style', 'font:inherit;color:inherit;padding:4px 10px;border:1px solid var(--tamb-stroke);border-radius:8px;background:none;cursor:pointer')
  .on('click', (_, name) => { TambViz.setState(shown = name); draw() });
function draw() {
  const width = TambViz.bounds.width, height = 220, index = Object.keys(harvest).indexOf(shown);
  const x = d3.scaleBand(months, [0, width]).padding(0.3), y = d3.scaleLinear([0, 20], [height - 24, 8]);
  buttons.style('background', (name) => (name === shown ? 'var(--tamb-bg-raised)' : 'none')).attr('aria-pressed', (name) => name === shown);
  svg.attr('height', height).attr('role', 'img').attr('aria-label', shown + ' in kilograms, by month');
  svg.selectAll('rect').data(harvest[shown]).join('rect').attr('rx', 4).attr('x', (_, i) => x(months[i])).attr('width', x.bandwidth())
    .attr('fill', TambViz.color(index)).transition().duration(250).attr('y', y).attr('height', (kilos) => y(0) - y(kilos));
  svg.selectAll('text.value').data(harvest[shown]).join('text').attr('class', 'value').attr('text-anchor', 'middle').attr('fill', 'currentColor')
    .attr('font-size', 12).attr('x', (_, i) => x(months[i]) + x.bandwidth() / 2).attr('y', (kilos) => y(kilos) - 5).text((kilos) => kilos + ' kg');
  svg.selectAll('text.month').data(months).join('text').attr('class', 'month').attr('text-anchor', 'middle').attr('fill', 'var(--tamb-text-secondary)')
    .attr('font-size', 12).attr('x', (month) => x(month) + x.bandwidth() / 2).attr('y', height - 6).text((month) => month);
}
draw();
addEventListener('resize', draw);
</script>`;

const BEDS = `<div></div>
<script>
const scene = new THREE.Scene(), camera = new THREE.PerspectiveCamera(45, 1, 0.1, 100);
camera.position.z = 6;
const beds = new THREE.Group();
[1.6, 0.8, 2.2, 1.2].forEach((height, index) => {
  const bed = new THREE.Mesh(new THREE.BoxGeometry(0.7, height, 0.7), new THREE.MeshStandardMaterial({ color: TambViz.solid['--tamb-series-' + (index + 1)] }));
  bed.position.set(index * 1.1 - 1.65, height / 2 - 1, 0);
  beds.add(bed);
});
scene.add(beds, new THREE.AmbientLight(0xffffff, 1.2), new THREE.DirectionalLight(0xffffff, 2));
TambViz.show(scene, camera, document.querySelector('div'), (ms) => { beds.rotation.y = ms / 2500 });
</script>`;

const VISUALS: Record<string, Visual> = {
  chart: visual('Harvest', 'Kilograms by month. Pick a vegetable.', HARVEST, ['d3']),
  shared: { ...visual('Harvest', 'Kilograms by month.', HARVEST, ['d3']), channel: '#allotment' },
  '3d': visual('Raised beds', 'How high each stands.', BEDS, ['three']),
  broken: visual('Rainfall', 'Millimetres by week.', `<script>drawRain(weeks)</script>`),
  stuck: visual(
    'Every seed',
    'Counts for ever.',
    `<p>Counting…</p><script>setTimeout(() => { for (;;); }, 1000)</script>`,
  ),
  greedy: visual(
    'A large garden',
    'Takes all the memory that it gets.',
    `<p>Planting…</p><script>const all = []; setInterval(() => all.push(new Uint8Array(64e6).fill(1)), 400)</script>`,
  ),
  hostile: visual('A stranger’s chart', 'Tries to get out.', HOSTILE_PAGE),
};

/** `visual`, `visual 3d`, `visual broken`: the Bot draws something. */
export const visualScript: Script = (turn) => {
  const message = VISUALS[turn.rest.trim() || 'chart'];
  if (!message) return turn.say(`I can draw these: ${Object.keys(VISUALS).join(', ')}.`);
  turn.transcript.append({
    kind: 'send-message',
    streaming: false,
    message: { type: 'visualization', ...message },
    ...(message.channel && { channelPermalink: 'https://chat.example/allotment/7' }),
  });
  return undefined;
};
