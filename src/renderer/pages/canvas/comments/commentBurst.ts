const PARTICLES = 12;
const DURATION_MS = 480;

/** A small spray around a comment that was just made. */
export function playCommentBurst(host: HTMLElement, distance = 34, delay = 0, onDone?: () => void): void {
  if (matchMedia('(prefers-reduced-motion: reduce)').matches || typeof host.animate !== 'function')
    return onDone?.();
  let left = PARTICLES;
  for (let index = 0; index < PARTICLES; index++) {
    const particle = document.createElement('span');
    const size = 3 + ((37 * index) % 7);
    particle.className = 'tamb-canvas-burst';
    particle.style.cssText = `width: ${size}px; height: ${size}px; margin: ${-size / 2}px`;
    host.append(particle);
    const angle = (index / PARTICLES) * 2 * Math.PI + (((53 * index) % 10) / 10 - 0.5) * 0.6;
    const reach = distance * (0.45 + ((29 * index) % 86) / 100);
    const flight = particle.animate(
      [
        { opacity: 1, transform: 'scale(1)' },
        {
          opacity: 0,
          transform: `translate(${Math.cos(angle) * reach}px, ${Math.sin(angle) * reach}px) scale(0.3)`,
        },
      ],
      { duration: DURATION_MS, delay, easing: 'cubic-bezier(0.23, 1, 0.32, 1)', fill: 'forwards' },
    );
    flight.onfinish = () => {
      particle.remove();
      if (--left === 0) onDone?.();
    };
  }
}
