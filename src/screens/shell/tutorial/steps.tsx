/*
 * Pairs the wording of each lesson step with a drawing of 320 by 160. The drawings are built once,
 * when the module loads, and take their colours from CSS variables; the texts are functions,
 * looked up when Tutorial renders.
 */
import type { ReactNode } from 'react';
import { picture } from '#ui-kit/icons/drawing.tsx';
import { tutorialTxt } from './texts.ts';

/** A plain drawing in the colours of the register. */
const scene = (content: ReactNode) =>
  picture(
    320,
    160,
    <g
      fill="var(--color-surface)"
      stroke="var(--color-accent)"
      strokeWidth="4"
      strokeLinecap="round"
      strokeLinejoin="round"
    >
      <rect x="0" y="0" width="320" height="160" rx="16" fill="var(--color-info-soft)" stroke="none" />
      {content}
    </g>,
  );

/**
 * A barcode and a magnifying glass. The lens spans x from 206 to 266 (236 ± 30), clear of the
 * barcode's frame, which ends at 192.
 */
const SEARCH = scene(
  <>
    <path d="M40 32h152v96H40z" />
    <path d="M60 52v56M72 52v56M88 52v56M96 52v56M112 52v56M128 52v56M136 52v56M152 52v56M172 52v56" />
    <circle cx="236" cy="74" r="30" />
    <path d="m258 96 26 26" />
  </>,
);
/**
 * A receipt with a torn lower edge beside a banknote. The `h.01` strokes have almost no length;
 * the round line ends inherited from the group turn them into dots.
 */
const PAYMENT = scene(
  <>
    <path d="M52 20h88v120l-14-10-15 10-15-10-15 10-15-10-14 10z" />
    <path d="M72 46h48M72 66h48M72 86h28" />
    <rect x="172" y="48" width="108" height="64" rx="8" />
    <circle cx="226" cy="80" r="16" />
    <path d="M188 64h.01M264 96h.01" />
  </>,
);
/**
 * A clock and a closed padlock, for the shift that is opened and closed.
 */
const SHIFT = scene(
  <>
    <circle cx="104" cy="80" r="48" />
    <path d="M104 50v30l20 14" />
    <path d="M184 70h96v58h-96zM204 70V54a28 28 0 0 1 56 0v16M232 92v14" />
  </>,
);
/**
 * Two speech bubbles, the second with three dots made from near-zero strokes as in PAYMENT.
 */
const HELP = scene(
  <>
    <path d="M48 28h136v76H104l-28 26v-26H48z" />
    <path d="M76 54h80M76 76h52" />
    <path d="M208 56h72v56h-16v20l-22-20h-34z" />
    <path d="M228 84h.01M244 84h.01M260 84h.01" />
  </>,
);

/** What each step shows; the texts follow the language. */
export const STEP_DATA = [
  { title: () => tutorialTxt('tutorial.find-title'), text: () => tutorialTxt('tutorial.find-text'), image: SEARCH },
  { title: () => tutorialTxt('tutorial.pay-title'), text: () => tutorialTxt('tutorial.pay-text'), image: PAYMENT },
  { title: () => tutorialTxt('tutorial.shift-title'), text: () => tutorialTxt('tutorial.shift-text'), image: SHIFT },
  { title: () => tutorialTxt('tutorial.help-title'), text: () => tutorialTxt('tutorial.help-text'), image: HELP },
];
