import { expect, test } from 'vitest';
import { describeDevice } from './application';

const IPHONE = 'Mozilla/5.0 (iPhone; CPU iPhone OS 18_5 like Mac OS X) AppleWebKit/605.1.15 Version/18.5 Safari/604.1';
const PIXEL = 'Mozilla/5.0 (Linux; Android 14; Pixel 8) AppleWebKit/537.36 Chrome/156.0.0.0 Mobile Safari/537.36';
const WINDOWS = 'Mozilla/5.0 (Windows NT 10.0; Win64; x64) AppleWebKit/537.36 Chrome/156.0.0.0 Safari/537.36 Edg/156.0';
const MAC = 'Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7) AppleWebKit/605.1.15 Version/18.5 Safari/605.1.15';

test.each([
  ['iOS 18.5 iPhone', IPHONE],
  ['Android 14 Pixel 8', PIXEL],
  ['Android 10 Chrome 156', PIXEL.replace('14; Pixel 8', '10; K')],
  ['Windows 10.0 Edge 156', WINDOWS],
  ['macOS 10.15.7 Safari 18', MAC],
  ['unknown unknown unknown', ''],
])('%s is what the browser tells', (expected, userAgent) => {
  const { systemName, systemVersion, model } = describeDevice(userAgent);
  expect(`${systemName} ${systemVersion} ${model}`).toBe(expected);
});
