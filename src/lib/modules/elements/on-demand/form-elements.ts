// A form, its usual questions and what saves it travel in one file.
export { DocumentSubmission } from '#lib/actions/submit-form/document-submission';
export { FormComponent } from '#lib/elements/form/form.component';
export { LabelAndTextComponent } from '#lib/elements/label-and-text-question/label-and-text.component';
export { SubmitButtonComponent } from '#lib/elements/submit-button/submit-button.component';
export { TextBoxComponent } from '#lib/elements/textbox-question/text-box.component';
