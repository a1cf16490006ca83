/** A radial gradient over the unit disc whose light is strongest `focus` from its centre, along the x axis. */
export interface ShadeGradient {
  focus: number;
  /** How bright the disc should be at a point. */
  lighting: (x: number, y: number) => number;
}

export interface ShadeStop {
  offset: number;
  /** 0 is dark, 1 light. */
  shade: number;
}

const sampleGrid = 64;
const steps = 48;
const smoothing = 0.2;

/** The gradient stops that come closest to the lighting, with a mild pull towards even steps. */
export function fitShading({ focus, lighting }: ShadeGradient): ShadeStop[] {
  const diagonal = new Float64Array(steps + 1);
  const beside = new Float64Array(steps);
  const wanted = new Float64Array(steps + 1);
  const add = (list: Float64Array, index: number, value: number) => {
    list[index] = (list[index] ?? 0) + value;
  };

  let count = 0;
  for (let row = 0; row < sampleGrid; row++) {
    for (let column = 0; column < sampleGrid; column++) {
      const [x, y] = [((column + 0.5) / sampleGrid) * 2 - 1, ((row + 0.5) / sampleGrid) * 2 - 1];
      if (x * x + y * y >= 1) continue;
      const place = Math.min(1, focalRadius(x, y, focus)) * steps;
      const node = Math.min(steps - 1, Math.floor(place));
      const weight = place - node;
      const shade = lighting(x, y);
      add(diagonal, node, (1 - weight) ** 2);
      add(diagonal, node + 1, weight ** 2);
      add(beside, node, (1 - weight) * weight);
      add(wanted, node, (1 - weight) * shade);
      add(wanted, node + 1, weight * shade);
      count += 1;
    }
  }
  const pull = (smoothing * count) / (steps + 1);
  for (let node = 0; node < steps; node++) {
    add(diagonal, node, pull);
    add(diagonal, node + 1, pull);
    add(beside, node, -pull);
  }
  return solveTridiagonal(diagonal, beside, wanted).map((shade, k) => ({ offset: k / steps, shade }));
}

/** 0 at the focus, 1 on the unit circle, even in between: what a radial gradient with a focus draws. */
function focalRadius(x: number, y: number, focus: number): number {
  const [dx, dy] = [x - focus, y];
  const squared = dx * dx + dy * dy;
  if (squared === 0) return 0;
  const along = focus * dx;
  const toCircle = (-along + Math.sqrt(along * along + squared * (1 - focus * focus))) / squared;
  return 1 / toCircle;
}

function solveTridiagonal(diagonal: Float64Array, beside: Float64Array, wanted: Float64Array): number[] {
  const at = (list: Float64Array, index: number) => list[index] ?? 0;
  for (let k = 1; k < diagonal.length; k++) {
    const factor = at(beside, k - 1) / at(diagonal, k - 1);
    diagonal[k] = at(diagonal, k) - factor * at(beside, k - 1);
    wanted[k] = at(wanted, k) - factor * at(wanted, k - 1);
  }
  const solved: number[] = [];
  for (let k = diagonal.length - 1; k >= 0; k--) {
    solved.unshift((at(wanted, k) - at(beside, k) * (solved[0] ?? 0)) / at(diagonal, k));
  }
  return solved;
}
