declare module '*.hbs' {
  const template: import('handlebars/runtime').TemplateDelegate
  export default template
}
