import { DriverError } from '#shared/errors/driver-error.ts';
import type { ScalesDriver } from '../driver.ts';
import { scalesCommonTxt } from '../texts.ts';

/** Scales that always weigh the same: for a demonstration, and for automated runs. */
export class ScalesTestDriver implements ScalesDriver {
  async connect(port: string) {
    if (!port) throw new DriverError(-1, scalesCommonTxt('test-driver.port-not-selected-error'));
    return { name: 'massa-k-test', port, vendor: 'test-driver', version: '33.3.0', firmware: '' };
  }

  async getWeight() {
    return '0.353';
  }

  async closeConnection() {}
}
