export default `
Refresh Codes?|Listen erneuern?|¿Actualizar códigos?|Actualiser les codes ?
Do you want to Refresh the Codes and Configuration on this Device?\\n\\nPlease be aware this may take a few minutes to complete and it is preferable to do when using a WIFI connection.|Möchten Sie die Listen und Einstellungen auf diesem Gerät erneuern?\\n\\nDas kann einige Minuten dauern und geht am besten mit WLAN.|¿Desea actualizar los códigos y la configuración de este dispositivo?\\n\\nPuede tardar unos minutos; es preferible usar una conexión wifi.|Voulez-vous actualiser les codes et la configuration de cet appareil ?\\n\\nCela peut prendre quelques minutes, de préférence avec une connexion Wi-Fi.
Refresh Successful|Listen erneuert|Actualización terminada|Actualisation terminée
The Codes refresh completed successfully.|Die Listen sind auf dem neuesten Stand.|Los códigos están al día.|Les codes sont à jour.
Refresh Failed|Nicht erneuert|Actualización fallida|Échec de l'actualisation
The Codes refresh failed to complete.|Die Listen konnten nicht vollständig erneuert werden.|Los códigos no se pudieron actualizar por completo.|Les codes n'ont pas pu être entièrement actualisés.
No internet connection. You can work with the jobs on this device.|Keine Internetverbindung. Sie können mit den Aufträgen auf diesem Gerät arbeiten.|Sin conexión a Internet. Puede trabajar con los trabajos de este dispositivo.|Pas de connexion Internet. Vous pouvez travailler avec les missions de cet appareil.
Your jobs could not be updated yet. You can work with those on this device.|Ihre Aufträge konnten noch nicht aktualisiert werden. Sie können mit denen auf diesem Gerät arbeiten.|Sus trabajos aún no se han podido actualizar. Puede trabajar con los de este dispositivo.|Vos missions n'ont pas encore pu être mises à jour. Vous pouvez travailler avec celles de cet appareil.
Your jobs have not arrived yet. Sync receives them as soon as the office can be reached.|Ihre Aufträge sind noch nicht da. Der Abgleich holt sie, sobald das Büro erreichbar ist.|Sus trabajos aún no han llegado. Se recibirán en cuanto se pueda contactar con la oficina.|Vos missions ne sont pas encore arrivées. Elles seront reçues dès que le bureau sera joignable.
Sync in Queue|Abgleich wartet|Sincronización en espera|Synchronisation en attente
Sync Error|Fehler beim Abgleich|Error de sincronización|Erreur de synchronisation
No connection|Keine Verbindung|Sin conexión|Pas de connexion
There was no response from Brantlow. The database may not be connecting with the web service correctly.|Brantlow hat nicht geantwortet. Vielleicht ist die Datenbank nicht richtig mit dem Webdienst verbunden.|No hubo respuesta de Brantlow. Es posible que la base de datos no esté bien conectada con el servicio web.|Brantlow n'a pas répondu. La base de données n'est peut-être pas bien reliée au service web.
There was an error in the server response. Please restart the app and try again in a few minutes. If the problem persists, please contact your system administrator. Error: %1|Die Antwort des Servers war fehlerhaft. Bitte starten Sie die App neu und versuchen Sie es in einigen Minuten noch einmal. Wenn es dann nicht geht, wenden Sie sich bitte an Ihren Systemadministrator. Fehler: %1|Hubo un error en la respuesta del servidor. Reinicie la aplicación e inténtelo de nuevo en unos minutos. Si el problema continúa, contacte con su administrador. Error: %1|La réponse du serveur contenait une erreur. Redémarrez l'application et réessayez dans quelques minutes. Si le problème persiste, contactez votre administrateur. Erreur : %1
Job Deleted|Auftrag gelöscht
The office has moved this visit. What you have entered stays behind:\\n\\n%1|Das Büro hat diesen Termin verlegt. Was Sie eingetragen haben, geht nicht mit:\\n\\n%1
The office has moved this visit.|Das Büro hat diesen Termin verlegt.
The office has deleted this visit.|Das Büro hat diesen Termin gelöscht.
Visit Moved|Termin verlegt
The office has deleted a job in which you have entered something:\\n\\n%1\\n\\nIf this still counts, please tell the office.|Das Büro hat einen Auftrag gelöscht, in dem Sie etwas eingetragen haben:\\n\\n%1\\n\\nWenn das noch zählt, sagen Sie es bitte dem Büro.
No Inventory|Kein Umzugsgut|Sin inventario|Pas d'inventaire
This job has no inventory to sync.|Dieser Auftrag hat kein Umzugsgut zum Abgleichen.|Este trabajo no tiene inventario que sincronizar.|Cette mission n'a pas d'inventaire à synchroniser.
Not Saved|Nicht gespeichert|No guardado|Non enregistré
The last items could not be saved. Please check them off again.|Die letzten Stücke konnten nicht gespeichert werden. Bitte haken Sie sie noch einmal ab.|Los últimos artículos no se pudieron guardar. Márquelos de nuevo.|Les derniers articles n'ont pas pu être enregistrés. Veuillez les pointer à nouveau.
The office could not be reached. Please try again later.|Das Büro war nicht zu erreichen. Bitte versuchen Sie es später noch einmal.
Something else answered in place of the office. If this Wi-Fi has a login page, please open it first.|Statt des Büros hat etwas anderes geantwortet. Hat dieses WLAN eine Anmeldeseite, öffnen Sie diese bitte zuerst.
Your changes stay on this device.|Ihre Änderungen bleiben auf diesem Gerät.
The office did not take the file.|Das Büro hat die Datei nicht angenommen.
It is too large for the office's web server.|Es ist zu groß für den Webserver des Büros.
The office's server answered with error %1.|Der Server des Büros hat mit Fehler %1 geantwortet.
This file is not on the device any more.|Diese Datei ist nicht mehr auf dem Gerät.
The photos could not be fetched.|Die Fotos konnten nicht geholt werden.
Too Many Checks|Zu viele Prüfungen
A job can have 10 checks, and a colleague has begun some as well. These are gone, with their ticks:\\n\\n%1|Ein Auftrag kann 10 Prüfungen haben, und ein Kollege hat auch welche begonnen. Diese sind weg, mit ihren Häkchen:\\n\\n%1
Another customer has this number.|Ein anderer Kunde hat diese Nummer.
Changes Not Sent|Änderungen nicht gesendet
The office did not take these changes:\\n\\n%1\\n\\nThey stay on this device.|Das Büro hat diese Änderungen nicht angenommen:\\n\\n%1\\n\\nSie bleiben auf diesem Gerät.
Contacts|Kontakte
Reviews|Prüflisten
Files Not Sent|Dateien nicht gesendet
The office did not take these files:\\n\\n%1\\n\\nThey stay on this device.|Das Büro hat diese Dateien nicht angenommen:\\n\\n%1\\n\\nSie bleiben auf diesem Gerät.
`;
