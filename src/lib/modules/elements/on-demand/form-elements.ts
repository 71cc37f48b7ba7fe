// A form and its usual questions travel in one file.
export { FormComponent } from '#lib/elements/form/form.component';
export { LabelAndTextComponent } from '#lib/elements/label-and-text-question/label-and-text.component';
export { SubmitButtonComponent } from '#lib/elements/submit-button/submit-button.component';
export { TextBoxComponent } from '#lib/elements/textbox-question/text-box.component';
