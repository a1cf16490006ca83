// Pictures of 640 by 480. Cards crop them, so what matters lies in the middle.
import type { Dice } from './dice.ts';
import { backdrop, circle, ellipse, line, rect, SHADE, SHINE, shape, svg, times } from './svg.ts';

const LIGHTS = [
  { sky: '#7fc0ea', horizon: '#e4f1e9', sun: '#fff6d6', far: '#8fb99a', near: '#557f4f', water: '#3f8cb4' },
  { sky: '#4b4a86', horizon: '#eaa58c', sun: '#ffe2c0', far: '#6c5f8f', near: '#33345a', water: '#44538c' },
  { sky: '#b5dcc8', horizon: '#f4f1d6', sun: '#fffdf0', far: '#8cbb7d', near: '#4b7d58', water: '#6db3b0' },
  { sky: '#f3b47c', horizon: '#fdeccb', sun: '#fffaf0', far: '#d49a6a', near: '#8f6247', water: '#5c9aa8' },
] as const;

const hill = (dice: Dice, y: number, fill: string) => {
  const height = () => y + dice.between(-55, 45);
  return shape(
    `M0 ${height()}C110 ${height() - 40} 200 ${height()} 320 ${y}S520 ${height()} 640 ${height()}V480H0z`,
    fill,
  );
};

function outdoors(dice: Dice) {
  const light = dice.pick(LIGHTS);
  const [x, y] = [dice.between(170, 500), dice.between(100, 150)];
  const [cloudX, cloudY] = [(x + 260) % 520, dice.between(70, 130)];
  const far =
    backdrop(light.sky, light.horizon) +
    circle(x, y, 62, '#ffffff2e') +
    circle(x, y, 38, light.sun) +
    rect(cloudX, cloudY, 130, 26, SHINE, 13) +
    hill(dice, 265, light.far);
  return { light, far };
}

const tree = (x: number, y: number, fill: string) =>
  rect(x - 4, y - 30, 8, 30, '#5a4436') + ellipse(x, y - 66, 22, 48, fill);

export function landscape(dice: Dice): string {
  const { light, far } = outdoors(dice);
  const ripples = times(5, () =>
    line(`M${dice.between(330, 580)} ${dice.between(345, 450)}h${dice.between(24, 60)}`, SHINE, 4),
  );
  const shore = shape(
    `M0 ${dice.between(230, 290)}C120 230 200 330 ${dice.between(290, 350)} 380S380 460 420 480H0z`,
    light.near,
  );
  return svg(
    640,
    480,
    far,
    rect(0, 320, 640, 160, light.water),
    ripples,
    shore,
    tree(130, 380, light.far),
    tree(185, 410, light.far),
  );
}

export function hotel(dice: Dice): string {
  const { light, far } = outdoors(dice);
  const [floors, bays] = [dice.between(2, 3), dice.pick([3, 5])];
  const [width, top] = [bays * 64 + 36, 320 - floors * 66];
  const left = 320 - width / 2;
  const trim = dice.pick(['#b8553f', '#2f6470', '#3f5a8c', '#55704a']);
  const windows = times(floors * bays, (index) => {
    const [x, y] = [left + 34 + (index % bays) * 64, top + 20 + Math.floor(index / bays) * 66];
    return (
      rect(x, y, 32, 42, dice.pick(['#47627c', '#47627c', '#ffd98a']), 5) +
      rect(x - 5, y + 36, 42, 6, trim, 2)
    );
  });
  return svg(
    640,
    480,
    far,
    rect(0, 396, 640, 84, '#d9cdb8'),
    rect(left, top, width, 400 - top, dice.pick(['#fbf3e4', '#f6d9a8', '#f2c6b4', '#dfe9ee'])),
    shape(`M${left - 16} ${top}l34-36h${width - 36}l34 36z`, trim),
    windows,
    shape('M296 400v-36a24 24 0 0 1 48 0v36z', '#4b3a32'),
    rect(270, 326, 100, 12, trim, 6),
    tree(left - 44, 408, light.near),
    tree(left + width + 44, 408, light.near),
  );
}

export function room(dice: Dice): string {
  const light = dice.pick(LIGHTS);
  const cover = dice.pick(['#c9704f', '#4f7f8c', '#7d8f5a', '#8a6a9c']);
  const lamp = (x: number) =>
    rect(x - 30, 320, 60, 70, '#8a6848', 6) +
    rect(x - 3, 286, 6, 34, '#4b3a32') +
    shape(`M${x - 26} 288l10-42h32l10 42z`, '#ffe3a3');
  return svg(
    640,
    480,
    backdrop(dice.pick(['#e9dcc8', '#d9e2dc', '#e6d5d0']), '#f6efe3'),
    rect(0, 380, 640, 100, '#c49f78'),
    rect(240, 80, 160, 110, '#fff', 6) + rect(250, 90, 140, 90, light.sky) + circle(355, 118, 13, light.sun),
    shape('M250 180v-30q40-30 75 0t65-4v34z', light.near),
    rect(180, 220, 280, 120, '#8a6848', 16),
    rect(204, 262, 108, 48, '#fff', 16) + rect(328, 262, 108, 48, '#fff', 16),
    shape('M184 300h272l34 110H150z', '#f7f5f0'),
    shape('M171 342h298l21 68v26H150v-26z', cover),
    lamp(112) + lamp(528),
  );
}

export function dish(dice: Dice): string {
  const toppings = dice.pick([
    ['#d6452f', '#4f8a3c'],
    ['#f08a5d', '#f7e27a'],
    ['#7a3b4a', '#6aa84f'],
  ] as const);
  const bits = times(16, (index) => {
    const [angle, reach] = [index * 2.4, 22 * Math.sqrt(index + 0.5)];
    const [x, y] = [Math.round(320 + reach * Math.cos(angle)), Math.round(240 + reach * Math.sin(angle))];
    return index % 3 === 0
      ? ellipse(x, y, 15, 8, toppings[1])
      : circle(x, y, dice.between(10, 17), toppings[0]) + circle(x - 4, y - 4, 4, SHINE);
  });
  return svg(
    640,
    480,
    rect(0, 0, 640, 480, dice.pick(['#b98558', '#35566b', '#7d9a82', '#5a4a48'])),
    times(5, (index) => rect(0, 70 + index * 90, 640, 3, SHADE)),
    circle(328, 250, 172, SHADE) + circle(320, 240, 170, '#fbf8f2') + circle(320, 240, 134, '#ece6da'),
    circle(320, 240, 114, dice.pick(['#efc56f', '#e8a653', '#b9d08a'])),
    bits,
    line('M104 350V200M88 130v50q16 28 32 0v-50M104 130v60M536 350V130q24 50 4 110', '#e4e6e8', 9),
  );
}

export function car(dice: Dice): string {
  const paint = dice.pick(['#d2503c', '#3c6fb8', '#f4f4f2', '#394049', '#4f8f7a', '#e2a93b']);
  const [roof, tail] = [dice.between(160, 182), dice.pick([120, 190])];
  const wheel = (x: number) =>
    circle(x, 312, 46, '#22262b') + circle(x, 312, 26, '#c9ced4') + circle(x, 312, 8, '#6c737c');
  return svg(
    640,
    480,
    backdrop('#c9d6e2', '#eef1f3'),
    rect(0, 330, 640, 150, '#d8dce0') + ellipse(320, 356, 250, 14, SHADE),
    shape(
      `M84 316q-12-60 14-72L${tail + 30} ${roof + 14}q14-14 44-14H360q26 0 44 16l54 ${226 - roof}q84 10 98 34q8 20 0 40z`,
      paint,
    ),
    shape(
      `M${tail + 14} 240l32-${220 - roof}q8-6 24-6H296V240zM308 240V${roof + 14}H358q20 0 34 12l38 ${214 - roof}z`,
      '#2f4558',
    ),
    line('M302 246v60M320 260h18M222 260h18', SHADE, 4) +
      ellipse(538, 272, 14, 7, '#fff3c4') +
      rect(82, 256, 14, 18, '#a82a22', 4),
    wheel(180) + wheel(460),
  );
}
