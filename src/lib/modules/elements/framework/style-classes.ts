interface StyledText {
  style: string | null;
  textWrap: boolean;
}

// In a browser a text wraps and aligns by classes, which the piece itself keeps. One without a style
// of its own gets none.

export function addTextWrapClass(piece: StyledText): void {
  if (piece.style && !piece.style.includes('text-wrap') && !piece.style.includes('text-no-wrap')) {
    piece.style += piece.textWrap ? ' text-wrap' : ' text-no-wrap';
  }
}

export function addTextAlignmentClass(piece: StyledText & { textAlignment: string }): void {
  if (piece.style && !piece.style.includes('text-alignment-')) {
    piece.style += ` text-alignment-${piece.textAlignment}`;
  }
}
