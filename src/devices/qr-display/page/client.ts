/*
 * Gives the page a client for the operations on the QR display channel, carried by the window
 * transport.
 */
import { createBusClient } from '#bus/core.ts';
import { createWindowTransport } from '#bus/page/window.ts';
import { QR_DISPLAY_BUS_CHANNEL } from '../bus.ts';

export const qrDisplayBusClient = createBusClient(QR_DISPLAY_BUS_CHANNEL, createWindowTransport());
