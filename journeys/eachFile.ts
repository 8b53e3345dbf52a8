import { afterAll, beforeAll } from 'vitest';
import { keepBrowser, leaveBrowser } from './phone';

beforeAll(keepBrowser);
afterAll(leaveBrowser);
