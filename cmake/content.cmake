add_custom_target(content)
