import { locks } from 'node:worker_threads';

// Every browser has locks, but the tests' document doesn't. A client's writes would fail there, and be tried and
// reported again while later test files run, which share the console.
Object.defineProperty(navigator, 'locks', { value: locks, configurable: true });
