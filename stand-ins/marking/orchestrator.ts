import { startJsonServer } from '../json-server.ts';

/** The register looks for it there, on the host of the service that checks the codes. */
const PORT = 51_077;

/** Keeps the marking system's programs of the workstation. Set here or through POST /control. */
export async function startOrchestrator(kktSerial: string, port = PORT, host = '127.0.0.1') {
  const control = {
    /** An HTTP status in place of the answer, by the beginning of the path after "/api/v1/". */
    statuses: {} as Record<string, number>,
  };
  const now = Date.now();
  const answers: Record<string, object> = {
    [`status/${kktSerial}`]: { esp: { code: 0, error: '' } },
    [`instances/info/${kktSerial}`]: {
      version: '2.4.1',
      licenses: [{ isActive: true, activeTill: '2031-05-31', lastSync: new Date(now).toISOString() }],
      regData: { gismtTspiotId: '5f0c7a11-0000-4000-8000-000000000002' },
    },
    [`instances/lm/${kktSerial}`]: {
      controllerVersion: '1.1.0',
      lmStatus: { version: '1.5.0', dbVersion: '77', lastSync: now, lastUpdate: now, status: 'ready' },
    },
    [`settings/${kktSerial}`]: { gismtAddress: 'https://gismt.invalid', cdnCodesCheckTimeout: 1500 },
    dkktList: {
      kkt: [{ kktSerial, kktRnm: '0001234567890123', modelName: 'Касса-1', dkktVersion: '10.9.4', shiftState: 'open' }],
    },
  };

  const server = await startJsonServer(
    ({ name, body }) => {
      if (name === 'POST /control') return { body: Object.assign(control, body) };
      const path = name.replace('GET /api/v1/', '');
      const status = Object.entries(control.statuses).find(([start]) => path.startsWith(start))?.[1];
      if (status) return { status, body: { error: { text: 'As told' } } };
      return answers[path] ? { body: answers[path] } : { status: 204 };
    },
    port,
    undefined,
    host,
  );
  return { ...server, control };
}
