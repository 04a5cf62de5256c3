/** A telephone's photograph has fewer. The page would unpack them all, and hear no key until then. */
const MOST_DOTS = 4096 ** 2;

/** Fails for what is no picture, or one of too many dots: the browser reads its size without drawing it. */
export async function requireDrawable(data: Blob): Promise<void> {
  const picture = new Image();
  picture.src = URL.createObjectURL(data);
  try {
    await new Promise((resolve, reject) => {
      picture.onload = resolve;
      picture.onerror = reject;
    });
  } finally {
    URL.revokeObjectURL(picture.src);
  }
  const { naturalWidth, naturalHeight } = picture;
  if (naturalWidth * naturalHeight > MOST_DOTS)
    throw new Error(`Слишком большая картинка: ${naturalWidth} × ${naturalHeight}`);
}
