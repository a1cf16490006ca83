import * as THREE from 'three';

Object.assign(globalThis, { THREE });
