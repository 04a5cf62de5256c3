/** Has a program that this one has started end in good order, by the signal that was heard here. */
export function passSignal(child, signal) {
  // Windows tells everybody in a console by itself, and has no signals: a program that is sent one is cut off.
  if (process.platform !== 'win32') child.kill(signal);
}
