/** Importing a template makes it known by its name. */
declare module '*.hbs'
