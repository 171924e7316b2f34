// One copy of the view library for the app, its pages and the pages of the server.
export * from 'vue'
export { Fragment, jsx, jsxDEV, jsxs } from 'vue/jsx-runtime'
