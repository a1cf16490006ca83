/** More of them make the edge of the filter steeper. */
const ZERO_CROSSINGS = 16;
/** The kept share of the band that both rates can carry. The rest is the filter's edge. */
const KEPT_BAND = 0.92;

/** Converts a sound to another sample rate, piece by piece, without a seam between them. */
export function createResampler(from: number, to: number): (piece: Float32Array) => Float32Array {
  const cutoff = KEPT_BAND * Math.min(1, to / from);
  const reach = Math.ceil(ZERO_CROSSINGS / cutoff);
  /** The weights of the surrounding samples, for a new sample that lies `fraction` after their middle. */
  const weightsAt = (fraction: number) => {
    const weights = Float32Array.from({ length: 2 * reach }, (_, index) => {
      const distance = index - (reach - 1) - fraction;
      const angle = Math.PI * cutoff * distance;
      const window = 0.5 + 0.5 * Math.cos((Math.PI * distance) / reach);
      return window * (angle === 0 ? 1 : Math.sin(angle) / angle);
    });
    const total = weights.reduce((sum, weight) => sum + weight, 0);
    return weights.map((weight) => weight / total);
  };
  const steps = to / greatestDivisor(from, to);
  const stride = from / greatestDivisor(from, to);
  const weightsOf = Array.from({ length: steps }, (_, step) => weightsAt(step / steps));

  let input = new Float32Array(reach - 1);
  /** Where the surroundings of the next sample begin in `input`, in steps between two samples. */
  let position = 0;
  return (piece) => {
    const joined = new Float32Array(input.length + piece.length);
    joined.set(input);
    joined.set(piece, input.length);
    const end = (joined.length - 2 * reach + 1) * steps;
    const output = new Float32Array(Math.max(0, Math.ceil((end - position) / stride)));
    for (let index = 0; index < output.length; index++, position += stride) {
      const start = Math.floor(position / steps);
      let sum = 0;
      weightsOf[position % steps]!.forEach((weight, offset) => (sum += weight * joined[start + offset]!));
      output[index] = sum;
    }
    const used = Math.min(joined.length, Math.floor(position / steps));
    input = joined.slice(used);
    position -= used * steps;
    return output;
  };
}

const greatestDivisor = (a: number, b: number): number => (b === 0 ? a : greatestDivisor(b, a % b));
