/*
 * Describes the designer form for sharing: the expressions for text and picture side by side, and
 * below them the question for the user.
 */
import type { ShareContent } from '#lib/actions/share-content/share-content.action';
import { code, formOf, line, text } from '#lib/config-forms/designer/form/form-definition';

export const shareContentForm = formOf<ShareContent>({
  heading: 'Share content',
  below: [
    line(code('evalText', 'evalText'), code('evalImage', 'evalImage')),
    text('shareSubject', 'Phrase affiché (Android uniquement)'),
  ],
});
