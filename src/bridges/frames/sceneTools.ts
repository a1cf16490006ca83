import type { GlobalOptions } from '../../foundation/frames/visualizationFrame.ts';

interface Camera {
  aspect: number;
  updateProjectionMatrix(): void;
}
interface Renderer {
  domElement: HTMLCanvasElement;
  setPixelRatio(ratio: number): void;
  setSize(width: number, height: number): void;
  setAnimationLoop(frame: (ms: number) => void): void;
  render(scene: unknown, camera: Camera): void;
}
interface Sprite {
  scale: { set(x: number, y: number, z: number): void };
}

/** The library has run before, as a script of its own. */
declare const THREE: {
  WebGLRenderer: new (how: { antialias: boolean; alpha: boolean }) => Renderer;
  Sprite: new (material: unknown) => Sprite;
  SpriteMaterial: new (look: { map: unknown }) => unknown;
  CanvasTexture: new (canvas: HTMLCanvasElement) => unknown;
};

interface SceneParts {
  label: GlobalOptions['label'];
  bounds: { readonly width: number; readonly height: number };
}

/** What every scene needs: a picture of the right size, and texts that look like the app's. */
export const createSceneTools = ({ label, bounds }: SceneParts) => ({
  /** Draws the scene into the element, and again for each frame while it is seen. */
  show(scene: unknown, camera: Camera, into: Element, beforeFrame?: (ms: number) => void) {
    const renderer = new THREE.WebGLRenderer({ antialias: true, alpha: true });
    renderer.setPixelRatio(devicePixelRatio);
    const fit = () => {
      const { width, height } = bounds;
      renderer.setSize(width, height);
      camera.aspect = width / Math.max(1, height);
      camera.updateProjectionMatrix();
    };
    fit();
    addEventListener('resize', fit);
    // Inline, it would leave a gap below, and be drawn higher each time.
    renderer.domElement.style.display = 'block';
    into.append(renderer.domElement);
    renderer.setAnimationLoop((ms) => {
      beforeFrame?.(ms);
      renderer.render(scene, camera);
    });
    return renderer;
  },
  /** A text that always faces the viewer, one unit high. */
  label(text: string, color: string): Sprite {
    const canvas = document.createElement('canvas');
    const pen = canvas.getContext('2d')!;
    const font = `${label.sizePx * 4}px ${label.family}`;
    pen.font = font;
    canvas.width = Math.ceil(pen.measureText(text).width);
    canvas.height = label.sizePx * 5;
    Object.assign(pen, { font, fillStyle: color, textBaseline: 'middle' });
    pen.fillText(text, 0, canvas.height / 2);
    const sprite = new THREE.Sprite(new THREE.SpriteMaterial({ map: new THREE.CanvasTexture(canvas) }));
    sprite.scale.set(canvas.width / canvas.height, 1, 1);
    return sprite;
  },
});
