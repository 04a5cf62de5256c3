import type { PrintJob } from '../print-job.ts';
import { request } from './requests.ts';

export const getPrinterNames = () => request('shell:printers') as Promise<string[]>;

/** Settles when the printer has taken the document; fails with the reason of its refusal. */
export const sendToPrinter = (job: PrintJob) => request('shell:print', job);
